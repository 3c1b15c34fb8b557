import type { BackendStage } from '#shared/wire/backend.ts';
import { tr } from '../../../i18n/index.ts';
import { isBackendFailed } from '../../backend/stage.ts';
import type { DictationState } from './live-dictation.ts';

/** Why a dictation ended before its time, or can't go on, and what to do. */
export function describeDictationIssue(state: DictationState, backend: BackendStage): string | undefined {
  const { stage, issue, microphoneIssue, reconnecting, needsServer } = state;
  const waits = stage === 'starting' || reconnecting || issue === 'connection';
  if (waits && isBackendFailed(backend)) return tr('capture.backend_stopped');
  if (issue === 'microphone') return microphoneIssue ?? tr('recording.mic_not_found');
  if (issue === 'connection') return tr('tts_errors.backend_unreachable');
  if (needsServer && (issue === 'transcription' || issue === 'missed')) return tr('transcriptions.own_takes_only');
  if (issue === 'transcription') return tr('capture.not_understood');
  if (issue === 'missed') return tr('capture.partly_understood');
  if (issue === 'storage') return tr('capture.not_kept');
  return undefined;
}
