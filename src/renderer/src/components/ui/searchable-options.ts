/*
 * Prepares the entries of a searchable list without touching the screen. A search narrows the
 * options, `pinnedEntries` picks what stands on top, and `mainEntries` fills in the rest without
 * repeating a pinned value. Recent choices are kept as a list of values, newest first, under a
 * storage key.
 */
import { fold } from '#page/lib/format/fold.ts';
import type { StoredKey } from '#page/lib/storage/stored-keys.ts';
import { readStoredList, writeStored } from '#page/lib/storage/stored-text.ts';

export type SelectOption = string | { value: string; label?: string; group?: string; groupLabel?: string };
export type Entry<Option> = { option: Option; value: string; kind: 'recent' | 'popular' | 'main' };

/** The most options of the main list that are drawn at once. */
export const MAX_DISPLAY = 200;
const MAX_RECENTS = 8;
/**
 * Fewer are shown than kept: if three of eight stored values are no longer offered, the other five
 * still fill the places.
 */
const PINNED_RECENTS = 5;
/**
 * Counts recent and popular together: after two recent ones there is room for ten popular ones.
 */
const PINNED = 12;

export const optionValue = (option: SelectOption) => (typeof option === 'string' ? option : option.value);

export function optionLabel<Option extends SelectOption>(option: Option, renderLabel?: (option: Option) => string) {
  if (renderLabel) return renderLabel(option);
  return typeof option === 'string' ? option : (option.label ?? option.value);
}

/** Finds options by any part of their label or value. What is compared is made ready with the first search. */
export function searchIn<Option extends SelectOption>(
  options: readonly Option[],
  renderLabel?: (option: Option) => string,
) {
  let texts: string[] | undefined;
  return (query: string): readonly Option[] => {
    if (!query) return options;
    // Label and value become one text, so a single `includes` covers both. The texts stay in the
    // order of `options`, which lets the filter below match them by index.
    texts ??= options.map((option) => fold(`${optionLabel(option, renderLabel)}\n${optionValue(option)}`));
    const [all, wanted] = [texts, fold(query)];
    return options.filter((_, at) => all[at]?.includes(wanted));
  };
}

/** Recent choices, then popular ones: shown above the list while nothing is searched. */
export function pinnedEntries<Option extends SelectOption>(
  options: readonly Option[],
  recents: readonly string[],
  popular: readonly string[],
): Entry<Option>[] {
  // Only wanted values are put in the map, and with none wanted a long list is not walked at all.
  const wanted = new Set([...recents, ...popular]);
  if (wanted.size === 0) return [];
  const offered = new Map<string, Option>();
  for (const option of options) {
    const value = optionValue(option);
    // Of options with the same value the first counts.
    if (wanted.has(value) && !offered.has(value)) offered.set(value, option);
  }
  const pinned = new Map<string, Entry<Option>>();
  const pin = (values: readonly string[], kind: 'recent' | 'popular', limit: number) => {
    for (const value of values) {
      if (pinned.size >= limit) return;
      const option = offered.get(value);
      // A value that is both recent and popular stays recent. One that is not offered is skipped
      // without using up a place.
      if (option !== undefined && !pinned.has(value)) pinned.set(value, { option, value, kind });
    }
  };
  pin(recents, 'recent', PINNED_RECENTS);
  pin(popular, 'popular', PINNED);
  return [...pinned.values()];
}

/** The found options that are not pinned already, each value once. */
export function mainEntries<Option extends SelectOption>(
  found: readonly Option[],
  pinned: readonly Entry<Option>[],
): Entry<Option>[] {
  const taken = new Set(pinned.map((entry) => entry.value));
  const entries: Entry<Option>[] = [];
  for (const option of found) {
    // Counts entries added, not options looked at, so skipped duplicates do not shorten the list.
    if (entries.length === MAX_DISPLAY) break;
    const value = optionValue(option);
    if (taken.has(value)) continue;
    taken.add(value);
    entries.push({ option, value, kind: 'main' });
  }
  return entries;
}

/**
 * An empty key means that nothing is remembered.
 */
export const readRecents = (key: StoredKey | ''): string[] => (key ? readStoredList(key) : []);

/**
 * Choosing `c` from `a, b, c` gives `c, a, b`: a repeated choice moves to the front and the list
 * does not grow.
 */
export function addRecent(recents: readonly string[], value: string): string[] {
  return [value, ...recents.filter((recent) => recent !== value)].slice(0, MAX_RECENTS);
}

export const writeRecents = (key: StoredKey, recents: readonly string[]): void =>
  writeStored(key, JSON.stringify(recents));
