import { isRecord } from '#shared/utils/parse-record.ts';
import { tr } from '../../i18n/index.ts';
import { ApiError } from './api-error.ts';

/** Something else has answered in the backend's place, such as the sign-in page of a network, or it sent rubbish. */
export const unusableAnswer = () => new ApiError(0, tr('tts_errors.unusable_answer'));

/** Rejects in place of `JSON.parse`, whose complaint helps nobody. */
export function notJson(error: unknown): never {
  throw error instanceof SyntaxError ? unusableAnswer() : error;
}

/** Whether these fields hold the texts without which an entry can't be listed. */
export const hasTexts = (value: unknown, ...fields: string[]): value is Record<string, unknown> =>
  isRecord(value) && fields.every((field) => typeof value[field] === 'string');

/** The entries of a list that can be used. A list of which nothing can be used must not pass for an empty one. */
export function usableEntries<Entry>(list: unknown, ...texts: (keyof Entry & string)[]): Entry[] {
  if (!Array.isArray(list)) throw unusableAnswer();
  const usable = list.filter((entry) => hasTexts(entry, ...texts)) as Entry[];
  if (list.length > 0 && usable.length === 0) throw unusableAnswer();
  return usable;
}
