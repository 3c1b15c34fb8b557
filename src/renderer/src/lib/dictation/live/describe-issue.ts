import type { BackendStage } from '#shared/wire/backend.ts';
import { tr, type PlainKey } from '../../../i18n/index.ts';
import { isBackendFailed } from '../../backend/stage.ts';
import type { DictationState } from './dictation-state.ts';

/** What became of a dictation that ended before its time, where more is known than that it failed. */
export function dictationIssueTitle({ issue, rough }: DictationState): PlainKey | undefined {
  if (issue === 'missed') return 'capture.incomplete';
  if (issue === 'off') return 'capture.off';
  if (issue === 'microphone') return 'transcriptions.capture_failed';
  if (issue === 'model') return 'transcriptions.missing_model';
  if (issue === 'terms') return 'modelLicense.requiredTitle';
  if (issue === 'storage') return 'capture.no_room';
  if (rough && issue === 'transcription') return 'transcriptions.words_unknown';
  return undefined;
}

const wasTooRough = ({ issue, rough = false }: DictationState) =>
  rough && (issue === 'transcription' || issue === 'missed');

/** Another try ends in the same way until there is a model that understands more. */
export const needsModel = (state: DictationState): boolean => state.issue === 'model' || wasTooRough(state);

/** Why a dictation ended before its time, or can't go on, and what to do. */
export function describeDictationIssue(state: DictationState, backend: BackendStage): string | undefined {
  const { stage, issue, microphoneIssue, reconnecting, damagedModel } = state;
  const waits = stage === 'starting' || reconnecting || issue === 'connection';
  if (waits && isBackendFailed(backend)) return tr('capture.backend_stopped');
  if (issue === 'microphone') return microphoneIssue ?? tr('recording.mic_not_found');
  if (issue === 'connection') return tr('tts_errors.backend_unreachable');
  if (issue === 'transcription' && damagedModel) return tr('capture.model_damaged', { model: damagedModel });
  if (wasTooRough(state)) return tr('transcriptions.english_only');
  if (issue === 'transcription') return tr('capture.not_understood');
  if (issue === 'missed') return tr('capture.partly_understood');
  if (issue === 'terms') return tr('capture.terms');
  if (issue === 'storage') return tr('capture.not_kept');
  return undefined;
}
