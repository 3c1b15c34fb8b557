import type { PlainKey, Translate } from '#page/i18n/index.ts';
import { fold } from '#page/lib/format/fold.ts';
import { sectionsOf, type SettingsField } from './page-sections.ts';
import type { SettingsPageEntry, SettingsSubpage } from './pages.ts';

type FieldsOf = (page: SettingsSubpage) => readonly SettingsField[];

/** A page that a query has found, and what it has found there. */
export interface FoundPage {
  page: SettingsPageEntry;
  fields: readonly SettingsField[];
  below: readonly FoundPage[];
}

/** The search compares texts as they read in the language of the moment, so nothing is prepared ahead of it. */
export const normalizeSettingsQuery = (query: string): string => fold(query.trim());

interface Words {
  words?: readonly PlainKey[];
  literals?: readonly string[];
}

const wordsMatch = (t: Translate, { words = [], literals = [] }: Words, needle: string): boolean =>
  words.some((key) => fold(t(key)).includes(needle)) || literals.some((word) => fold(word).includes(needle));

function findOn(t: Translate, page: SettingsPageEntry, fieldsOf: FieldsOf, needle: string): FoundPage[] {
  const fields = fieldsOf(page).filter(({ name, aliases = [], literals = [] }) =>
    wordsMatch(t, { words: [name, ...aliases], literals }, needle),
  );
  const below = (page.below ?? []).flatMap((subpage) => findOn(t, subpage, fieldsOf, needle));
  const found =
    fields.length > 0 ||
    below.length > 0 ||
    wordsMatch(t, { words: [page.label] }, needle) ||
    sectionsOf(page).some((section) => wordsMatch(t, section, needle));
  return found ? [{ page, fields, below }] : [];
}

/** A page is found by its name, by what its sections say, and by whatever finds a page below it. */
export const findPages = (t: Translate, pages: readonly SettingsPageEntry[], fieldsOf: FieldsOf, needle: string) =>
  needle
    ? pages.flatMap((page) => findOn(t, page, fieldsOf, needle))
    : pages.map((page): FoundPage => ({ page, fields: [], below: [] }));

interface Match {
  page: SettingsSubpage;
  field?: SettingsField;
}

/** The settings that were found and, where there is none, the page itself. */
export function matchesOf({ page, fields, below }: FoundPage): Match[] {
  const closer = [...fields.map((field) => ({ page, field })), ...below.flatMap(matchesOf)];
  return closer.length > 0 ? closer : [{ page }];
}
