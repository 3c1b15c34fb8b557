import type { PlainKey, Translate } from '#page/i18n/index.ts';
import { hasWords } from '#page/lib/format/has-words.ts';
import { sectionsOf, type SettingsField } from './page-sections.ts';
import type { SettingsPageEntry, SettingsSubpage } from './pages.ts';

type FieldsOf = (page: SettingsSubpage) => readonly SettingsField[];

/** A page that a query has found, and what it has found there. */
export interface FoundPage {
  page: SettingsPageEntry;
  fields: readonly SettingsField[];
  below: readonly FoundPage[];
}

interface Words {
  words?: readonly PlainKey[];
  literals?: readonly string[];
}

/** Texts are compared as they read in the language of the moment, so nothing is prepared ahead of it. */
const wordsMatch = (t: Translate, { words = [], literals = [] }: Words, query: string): boolean =>
  [...words.map((key) => t(key)), ...literals].some((text) => hasWords(text, query));

function findOn(t: Translate, page: SettingsPageEntry, fieldsOf: FieldsOf, query: string): FoundPage[] {
  const fields = fieldsOf(page).filter(({ name, aliases = [], literals = [] }) =>
    wordsMatch(t, { words: [name, ...aliases], literals }, query),
  );
  const below = (page.below ?? []).flatMap((subpage) => findOn(t, subpage, fieldsOf, query));
  const found =
    fields.length > 0 ||
    below.length > 0 ||
    wordsMatch(t, { words: [page.label] }, query) ||
    sectionsOf(page).some((section) => wordsMatch(t, section, query));
  return found ? [{ page, fields, below }] : [];
}

/** A page is found by its name, by what its sections say, and by whatever finds a page below it. */
export const findPages = (t: Translate, pages: readonly SettingsPageEntry[], fieldsOf: FieldsOf, query: string) =>
  query
    ? pages.flatMap((page) => findOn(t, page, fieldsOf, query))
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
