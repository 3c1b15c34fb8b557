import * as v from 'valibot';
import { useEffect, useMemo, useRef, useState } from 'react';
import { refusalDetail, refusesRecording } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { cloneSettingsStore, setCloneSetting } from '#page/lib/clone-settings.ts';
import { apiFailureGuidance } from '#page/lib/failure/public-failure.ts';
import { noteRefusedClip } from '#page/lib/voices/reference-clip.ts';
import { ifSound, usually, wholeOrNull } from '#shared/utils/stored.ts';
import * as transcribeRoutes from '#shared/wire/routes/transcribe.ts';

/** A speech-to-text model that the backend would install. */
const recommendedAsr = v.object({ repo_id: v.string(), label: v.string(), size_gb: usually(v.number(), 0) });
export type RecommendedAsr = v.InferOutput<typeof recommendedAsr>;

const modelMissing = v.object({
  error: v.literal('asr_model_missing'),
  reason: ifSound(v.string()),
  recommended: wholeOrNull(recommendedAsr),
});

export interface ReferenceTranscript {
  /**
   * "wordless": the model heard no words that it knows; "unavailable": there is no speech-to-text model; "refused":
   * another try with this clip can't help.
   */
  state: 'idle' | 'busy' | 'ready' | 'wordless' | 'unavailable' | 'failed' | 'refused';
  /** Why it failed or was refused, where that is known; else empty. */
  reason: string;
  recommended: RecommendedAsr | null;
  retry: () => void;
}

type Outcome = Pick<ReferenceTranscript, 'state' | 'recommended'> & { reason?: string };

/** A missing model can be mended here; all else is a failure like any other. */
function explain(error: unknown): Outcome {
  const missing = refusalDetail(error, modelMissing);
  if (missing && missing.reason !== 'verification_failed')
    return { state: 'unavailable', recommended: missing.recommended };
  return refusesRecording(error)
    ? { state: 'refused', recommended: null, reason: error.detail }
    : { state: 'failed', recommended: null, reason: apiFailureGuidance(error) ?? '' };
}

async function transcribe(file: File, signal: AbortSignal): Promise<string> {
  const form = { audio: file, mode: 'reference', refine: 'false' };
  const { text = '' } = await apiJson(transcribeRoutes.write, { form, signal });
  return text.trim();
}

/**
 * Writes down what a fresh reference clip says. What a person typed always wins. With `skip` the engine keeps only a
 * part of the clip that it picks itself: the words of the whole would not fit it.
 */
export function useReferenceTranscript(file: File | null, skip = false): ReferenceTranscript {
  const [retried, setRetried] = useState<{ file: File }>();
  const run = useMemo(() => {
    if (!file || skip) return null;
    if (retried?.file === file) return { file };
    // A clip that was kept with its words has them already.
    return cloneSettingsStore.getState().refText ? null : { file };
  }, [file, skip, retried]);
  const [last, setLast] = useState<Outcome & { run: typeof run }>();
  const written = useRef<string | null>(null);

  useEffect(() => {
    if (!skip || written.current === null) return;
    if (cloneSettingsStore.getState().refText === written.current) setCloneSetting('refText', '');
    written.current = null;
  }, [skip]);

  useEffect(() => {
    if (!run) return;
    const left = new AbortController();
    const finish = (outcome: Outcome) => {
      if (!left.signal.aborted) setLast({ ...outcome, run });
    };
    const release = beginAppActivity('transcription');
    transcribe(run.file, left.signal)
      .then((text) => {
        const { selectedProfileId, refText } = cloneSettingsStore.getState();
        if (!left.signal.aborted && !selectedProfileId && !refText) {
          written.current = text;
          setCloneSetting('refText', text);
        }
        finish({ state: text ? 'ready' : 'wordless', recommended: null });
      })
      .catch((error: unknown) => {
        if (refusesRecording(error)) noteRefusedClip(run.file);
        finish(explain(error));
      })
      .finally(release);
    return () => {
      left.abort();
      release();
    };
  }, [run]);

  const outcome: Outcome =
    run === null
      ? { state: 'idle', recommended: null }
      : last?.run === run
        ? last
        : { state: 'busy', recommended: null };
  return { reason: '', ...outcome, retry: () => file && setRetried({ file }) };
}
