import { useEffect, useMemo, useRef, useState } from 'react';
import { ApiError, refusesRecording } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { cloneSettingsStore, setCloneSetting } from '#page/lib/clone-settings.ts';
import { apiFailureGuidance } from '#page/lib/failure/public-failure.ts';
import { noteRefusedClip } from '#page/lib/voices/reference-clip.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import * as transcribeRoutes from '#shared/wire/routes/transcribe.ts';

/** A speech-to-text model that the backend would install. */
export interface RecommendedAsr {
  repo_id: string;
  label: string;
  size_gb: number;
}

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

function readRecommended(value: unknown): RecommendedAsr | null {
  if (!isRecord(value) || typeof value['repo_id'] !== 'string' || typeof value['label'] !== 'string') return null;
  const size = value['size_gb'];
  return { repo_id: value['repo_id'], label: value['label'], size_gb: typeof size === 'number' ? size : 0 };
}

/** A missing model can be mended here; all else is a failure like any other. */
function explain(error: unknown): Outcome {
  const detail = error instanceof ApiError ? error.payload?.['detail'] : null;
  const missing =
    isRecord(detail) && detail['error'] === 'asr_model_missing' && detail['reason'] !== 'verification_failed';
  if (missing) return { state: 'unavailable', recommended: readRecommended(detail['recommended']) };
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
