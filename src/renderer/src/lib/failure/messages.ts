/*
 * Picks a translated text for a failure from its `code` or `docs_topic`, and gives undefined for
 * what it doesn't know, so that callers can go on to their next source with `??`.
 */
import * as v from 'valibot';
import { ifSound, readSound } from '#shared/utils/stored.ts';
import { tr } from '../../i18n/index.ts';
import { FAILURE_CATALOG, isFailureTopic } from './catalogue.ts';

/** What the interface knows failures by. */
const failure = v.object({
  code: ifSound(v.string()),
  docs_topic: ifSound(v.string()),
  language: ifSound(v.string()),
});

/** The text for the few structured failures that the interface knows, at the value's top level. */
export function generationFailureMessage(value: unknown): string | undefined {
  // Nested objects are not searched, which is why `apiFailureGuidance` asks once for the payload
  // and again for its `detail`.
  const { code, docs_topic: topic } = readSound(failure, value);
  if (code === 'transcription_media_tool') return tr('tts_errors.transcription_media_tool');
  if (code === 'transcription_disk_full') return tr('tts_errors.disk_full');
  if (code === 'transcription_pipe_lost') return tr('tts_errors.transcription_pipe_lost');
  // Reached only when no code above matched, so a known code wins over the topic.
  return isFailureTopic(topic) ? tr(FAILURE_CATALOG[topic].messageKey) : undefined;
}

export function languageRejectionMessage(value: unknown): string | undefined {
  const { code, language } = readSound(failure, value);
  return code === 'profile_language_rejected' && language !== undefined
    ? tr('tts_errors.profile_language_rejected', { language })
    : undefined;
}
