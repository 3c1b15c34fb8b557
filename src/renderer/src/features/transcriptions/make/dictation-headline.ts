import type { PlainKey } from '#page/i18n/index.ts';
import type { DictationState } from '#page/lib/dictation/live/live-dictation.ts';

/** How a dictation does, in a few words. */
export function dictationHeadline({ stage, issue, needsServer, modelStage, paused }: DictationState): PlainKey {
  if (issue === 'missed') return 'capture.incomplete';
  if (issue === 'off') return 'capture.off';
  if (needsServer && issue === 'transcription') return 'transcriptions.words_unknown';
  if (stage === 'error') return issue === 'model' ? 'transcriptions.missing_model' : 'transcriptions.failed';
  if (stage === 'done') return 'capture.no_speech';
  if (modelStage) return modelStage === 'downloading' ? 'capture.model_downloading' : 'capture.model_loading';
  if (stage === 'recording') return paused ? 'common.paused' : 'capture.listening_label';
  return stage === 'transcribing' ? 'capture.transcribing_label' : 'common.loading';
}
