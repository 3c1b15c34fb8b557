import type { PlainKey, Translate } from '#page/i18n/index.ts';
import { fold } from '#page/lib/format/fold.ts';
import { sectionsOf, type SettingsField } from './page-sections.ts';
import type { SettingsPageEntry, SettingsSubpage } from './pages.ts';

/** The search compares texts as they read in the language of the moment, so nothing is prepared ahead of it. */
export const normalizeSettingsQuery = (query: string): string => fold(query.trim());

export const keysMatch = (t: Translate, keys: readonly PlainKey[], needle: string): boolean =>
  !needle || keys.some((key) => fold(t(key)).includes(needle));

export const fieldMatches = (t: Translate, { name, aliases = [], literals = [] }: SettingsField, needle: string) =>
  keysMatch(t, [name, ...aliases], needle) || literals.some((word) => fold(word).includes(needle));

/** A page is found by its own name, by those of the pages below it, and by what its sections say. */
export const pageMatches = (
  t: Translate,
  page: SettingsPageEntry,
  fields: readonly SettingsField[],
  needle: string,
): boolean =>
  keysMatch(t, [page.label, ...(page.below ?? []).map(({ label }) => label)], needle) ||
  sectionsOf(page).some(({ words = [] }) => keysMatch(t, words, needle)) ||
  fields.some((field) => fieldMatches(t, field, needle));

/** The pages to list below theirs: those that are looked for; without one, all of them while one of the family is open. */
export function subpagesToList(t: Translate, { below = [] }: SettingsPageEntry, needle: string, open: boolean) {
  const found: readonly SettingsSubpage[] = needle ? below.filter(({ label }) => keysMatch(t, [label], needle)) : [];
  return found.length > 0 || !open ? found : below;
}
