/*
 * Picks at most one notice about the model for the chosen mode. The checks run from the most
 * specific to the most general: damaged, rough, then missing.
 */
import { DictationSetup } from '#page/components/dictation/dictation-setup.tsx';
import { NotReadyNotice, SetUpLink } from '#page/components/models/engine-notice.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { RoughDraft } from '#page/components/rough-draft.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { Readiness } from '#page/lib/transcripts/readiness.ts';
import { type TranscriptionMode, useTranscriptionJob } from '#page/lib/transcripts/transcription-job.ts';
import { modelFamily } from '../choices.ts';

/** Says that the model for a mode is missing, or what comes without it, and offers one. */
export function ModelPrompt({ mode, readiness }: { mode: TranscriptionMode; readiness: Readiness }) {
  const { t } = useTranslation();
  const { error } = useTranscriptionJob();
  // Comes first, so a damaged model is named even if the readiness is also rough or ready.
  if (readiness.damagedModel) {
    const title = t('capture.model_damaged', { model: readiness.damagedModel });
    return <Callout tone="warning" title={title} actions={<SetUpLink family={modelFamily(mode)} />} />;
  }
  // The failure says the same.
  if (readiness.rough) return error?.wordless ? null : <RoughDraft />;
  // Until the readiness has settled nothing is said, so no notice flashes up while it loads.
  if (readiness.ready || !readiness.settled) return null;
  // Set-up happens in place here, and the refetch afterwards lets this prompt go away.
  if (mode === 'fast') return <DictationSetup onReady={readiness.refetch} />;
  // Without an answer it is unknown whether a model is missing, so none is reported.
  if (!readiness.answered) return null;
  return <NotReadyNotice compact title={t('transcriptions.missing_model')} action={<SetUpLink family="asr" />} />;
}
