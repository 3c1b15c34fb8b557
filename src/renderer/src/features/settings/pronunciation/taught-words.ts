/*
 * Holds the requests for taught words, the cached list of them and the reading of saved files. A
 * speaker goes along as profile_id, or is left out where it is empty, and this decides whose words
 * a request means. Lists are cached by speaker; after a change they are read again, and
 * replacedEntry compares the earlier list with the cached one. Of a file just the outer form is
 * checked, and its entries go on to the backend as unknown values.
 */
import * as v from 'valibot';
import { useQuery } from '@tanstack/react-query';
import { readKept, wholeOrNull } from '#shared/utils/stored.ts';
import { apiFetch, apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { usableEntries } from '#page/lib/api/usable-answer.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import * as wordRoutes from '#shared/wire/routes/pronunciation.ts';
import { EVERY_LANGUAGE, type TaughtWord } from '#shared/wire/taught-words.ts';

export type NewWord = Pick<TaughtWord, 'term' | 'replacement' | 'type' | 'language'>;

/**
 * The scope goes first and the language stands in for a missing one: no scope and the language
 * 'de' give 'de'.
 */
export const scopeOf = ({ scope, language }: TaughtWord): string => scope || language;

const ofSpeaker = (speaker: string) => (speaker ? { profile_id: speaker } : {});

/** The words of one voice, or without one those that every voice says alike. */
export const useTaughtWords = (speaker: string, wanted: boolean) =>
  useQuery({
    queryKey: queryKeys.taughtWordsOf(speaker),
    queryFn: async ({ signal }) =>
      usableEntries<TaughtWord>(await apiJson(wordRoutes.words, { query: ofSpeaker(speaker), signal }), 'id', 'term'),
    enabled: useBackendReachable() && wanted,
  });

/**
 * Settles after the lists in use have been fetched again, so whoever waits for it finds the new
 * words in the cache.
 */
export const readWordsAgain = (): Promise<void> => queryClient.invalidateQueries({ queryKey: queryKeys.taughtWords });

export const teachWord = (
  { term, replacement, type, language, enabled = true }: NewWord & Partial<TaughtWord>,
  speaker: string,
) =>
  apiJson(wordRoutes.teach, {
    json: {
      term: term.trim(),
      replacement,
      type,
      language: language.trim() || EVERY_LANGUAGE,
      enabled,
      ...ofSpeaker(speaker),
    },
  });

/** The entry that is gone since the same word was taught anew. */
export function replacedEntry({ term }: NewWord, before: readonly TaughtWord[], speaker: string) {
  // Has to run after readWordsAgain. Earlier, the cache would still hold the old list, which
  // compared with itself has lost nothing.
  const now = queryClient.getQueryData<TaughtWord[]>(queryKeys.taughtWordsOf(speaker)) ?? before;
  const alike = (one: TaughtWord) => JSON.stringify([one.term, one.replacement, one.type, one.language]);
  const kept = new Set(now.map(alike));
  // If 'SQL' was 'sequel' and is now 'ess queue ell', the old content is missing from the new list
  // and its entry is returned. Teaching the same content again finds it still there and gives
  // undefined. An entry without a replacement is passed over.
  return before.find((one) => one.term === term.trim() && one.replacement && !kept.has(alike(one)));
}

export const enableWord = ({ id }: TaughtWord, enabled: boolean) =>
  apiJson(wordRoutes.enable, { path: { id }, json: { enabled } });

export const forgetWord = ({ id }: TaughtWord) => apiFetch(wordRoutes.forget, { path: { id } });

export const testWords = (text: string, language: string, speaker: string, signal: AbortSignal) =>
  apiJson(wordRoutes.test, {
    json: { text, ...(language !== EVERY_LANGUAGE && { language }), ...ofSpeaker(speaker) },
    signal,
  });

export const exportWords = (speaker: string) => apiJson(wordRoutes.pack, { query: ofSpeaker(speaker) });

const entryList = v.array(v.unknown());
/**
 * A file may be a bare list or an object that has the list under entries.
 */
const wordFile = v.union([entryList, v.object({ entries: entryList })]);

/** The entries of a saved file; null for any other. */
export function readWordFile(text: string): unknown[] | null {
  const file = readKept(wholeOrNull(wordFile), text);
  return Array.isArray(file) ? file : (file?.entries ?? null);
}

export const importWords = (entries: unknown[], replace: boolean, speaker: string) =>
  apiJson(wordRoutes.unpack, { json: { entries, replace, ...ofSpeaker(speaker) } });
