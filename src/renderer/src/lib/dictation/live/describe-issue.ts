import { tr } from '../../../i18n/index.ts';
import type { DictationState } from './live-dictation.ts';

/** Why a dictation ended before its time, and what to do. */
export function describeDictationIssue({ issue, microphoneIssue }: DictationState): string | undefined {
  if (issue === 'microphone') return microphoneIssue ?? tr('recording.mic_not_found');
  if (issue === 'connection') return tr('tts_errors.backend_unreachable');
  if (issue === 'transcription') return tr('capture.not_understood');
  if (issue === 'storage') return tr('capture.not_kept');
  return undefined;
}
