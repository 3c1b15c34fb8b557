/*
 * Maps the state of a dictation to one translation key; the checks run in order and the first that
 * fits wins.
 */
import type { PlainKey } from '#page/i18n/index.ts';
import { dictationIssueTitle } from '#page/lib/dictation/live/describe-issue.ts';
import type { DictationState } from '#page/lib/dictation/live/dictation-state.ts';

/** How a dictation does, in a few words. */
export function dictationHeadline(state: DictationState): PlainKey {
  const { stage, modelStage, paused } = state;
  if (stage === 'error') return dictationIssueTitle(state) ?? 'transcriptions.failed';
  if (stage === 'done') return 'capture.no_speech';
  // Outranks the stages below: 'recording' with modelStage 'downloading' gives
  // 'capture.model_downloading', not the listening label.
  if (modelStage) return modelStage === 'downloading' ? 'capture.model_downloading' : 'capture.model_loading';
  if (stage === 'recording') return paused ? 'common.paused' : 'capture.listening_label';
  return stage === 'transcribing' ? 'capture.transcribing_label' : 'common.loading';
}
