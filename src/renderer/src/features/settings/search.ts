import type { PlainKey, Translate } from '#page/i18n/index.ts';
import { fold } from '#page/lib/format/fold.ts';
import type { SettingsField, SettingsSectionEntry } from './sections.ts';

/** The search compares texts as they read in the language of the moment, so nothing is prepared ahead of it. */
export const normalizeSettingsQuery = (query: string): string => fold(query.trim());

export const keysMatch = (t: Translate, keys: readonly PlainKey[], needle: string): boolean =>
  !needle || keys.some((key) => fold(t(key)).includes(needle));

export const fieldMatches = (t: Translate, { name, aliases = [], literals = [] }: SettingsField, needle: string) =>
  keysMatch(t, [name, ...aliases], needle) || literals.some((word) => fold(word).includes(needle));

export const sectionMatches = (
  t: Translate,
  { label, words = [], fields = [] }: SettingsSectionEntry,
  needle: string,
) => keysMatch(t, [label, ...words], needle) || fields.some((field) => fieldMatches(t, field, needle));
