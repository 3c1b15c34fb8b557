import { fieldsOf } from '#shared/utils/parse-record.ts';
import { tr } from '../../i18n/index.ts';
import { FAILURE_CATALOG, isFailureTopic } from './catalogue.ts';

/** The text for the few structured failures that the interface knows, at the value's top level. */
export function generationFailureMessage(value: unknown): string | undefined {
  const { code, docs_topic: topic } = fieldsOf(value);
  if (code === 'transcription_media_tool') return tr('tts_errors.transcription_media_tool');
  if (code === 'transcription_disk_full') return tr('tts_errors.disk_full');
  if (code === 'transcription_pipe_lost') return tr('tts_errors.transcription_pipe_lost');
  return isFailureTopic(topic) ? tr(FAILURE_CATALOG[topic].messageKey) : undefined;
}

export function languageRejectionMessage(value: unknown): string | undefined {
  const { code, language } = fieldsOf(value);
  return code === 'profile_language_rejected' && typeof language === 'string'
    ? tr('tts_errors.profile_language_rejected', { language })
    : undefined;
}
