import * as v from 'valibot';
import { soundList } from '#shared/utils/stored.ts';
import { tr } from '../../i18n/index.ts';
import { ApiError } from './api-error.ts';

/** Something else has answered in the backend's place, such as the sign-in page of a network, or it sent rubbish. */
export const unusableAnswer = () => new ApiError(0, tr('tts_errors.unusable_answer'));

/** Rejects in place of `JSON.parse`, whose complaint helps nobody. */
export function notJson(error: unknown): never {
  throw error instanceof SyntaxError ? unusableAnswer() : error;
}

/** What has texts in these fields, without which it can't be shown. */
const withTexts = (fields: readonly string[]) =>
  v.looseObject(Object.fromEntries(fields.map((field) => [field, v.string()])));
export const hasTexts = (value: unknown, ...fields: string[]): boolean => v.is(withTexts(fields), value);

/** The entries of a list that can be used. A list of which nothing can be used must not pass for an empty one. */
export function usableEntries<Entry>(list: unknown, ...texts: (keyof Entry & string)[]): Entry[] {
  const { success, output } = v.safeParse(soundList(withTexts(texts)), list);
  if (!success || (output.length === 0 && (list as unknown[]).length > 0)) throw unusableAnswer();
  return output as Entry[];
}
