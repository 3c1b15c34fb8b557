import type { QueryClient } from '@tanstack/react-query';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { codeValues, languageCode } from './language-options.ts';

/** Whether an engine with these languages, by name or code, speaks this one. An engine that names none isn't judged. */
export function languageSupported(name: string, supported: readonly string[] | null | undefined) {
  const wanted = name.toLowerCase();
  if (wanted === 'auto' || !supported) return true;
  const code = languageCode(name).toLowerCase() || (codeValues.has(wanted) ? wanted : '');
  return supported.some((entry) => {
    const offered = entry.toLowerCase();
    return offered === wanted || (code !== '' && (languageCode(entry).toLowerCase() || offered) === code);
  });
}

interface Engines {
  tts?: {
    active?: string | null;
    backends?: readonly { id: string; supported_language_names?: readonly string[] | null }[];
  };
}

export function ttsLanguagesSupported(engines: Engines | null | undefined, languages: readonly string[]) {
  const active = engines?.tts?.backends?.find(({ id }) => id === engines.tts?.active);
  return languages.every((language) => languageSupported(language, active?.supported_language_names));
}

export type SpeechOperation = 'tts' | 'clone' | 'dub' | 'batch' | 'longform' | 'audiobook';

/** The same by what is known of the engines now. A failed or outdated list never blocks an operation. */
export function cachedTtsLanguagesSupported(
  client: QueryClient,
  _operation: SpeechOperation,
  languages: readonly string[],
) {
  const state = client.getQueryState<Engines>(queryKeys.engines);
  if (state?.status === 'error' || state?.isInvalidated) return true;
  return ttsLanguagesSupported(state?.data, languages);
}
