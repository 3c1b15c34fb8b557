/*
 * Turns a ranked list of language options into the rows of a menu grid, along with the order in
 * which the keyboard visits them. `layoutMenu` splits the options into sections and lays out one
 * after another; within a section `groupFamilies` gathers regional variants, and each part is cut
 * into rows of `columns`. All sections add to the same layout, so the order of the calls fixes
 * both the positions and the navigation.
 */
import { normalizeSearch, type LanguageOption } from './language-options.ts';

/** Stands for the row that shows and hides unsupported languages; no language is called that. */
export const MORE_ROW = '\0more';

export type LanguageMenuRow =
  | { kind: 'header'; key: string; label: string }
  | { kind: 'family'; key: string; label: string }
  /** `start` is the place of the first option among everything that has a place. */
  | { kind: 'items'; key: string; items: LanguageOption[]; start: number }
  | { kind: 'more'; key: 'more'; hidden: number; expanded: boolean; position: number };

export interface LanguageMenuLayout {
  rows: LanguageMenuRow[];
  /** What the arrow keys step through. */
  navigation: string[];
  /**
   * Counts every place, disabled options and the "more" row included, so it can exceed the length
   * of `navigation`.
   */
  size: number;
}

interface Part {
  key: string;
  items: LanguageOption[];
  label?: string;
}

/** Brings the variants of one language together, where the first of them stands. */
export function groupFamilies(items: readonly LanguageOption[]): Part[] {
  const families = Map.groupBy(items, ({ family }) => family);
  const parts: Part[] = [];
  const placed = new Set<string>();
  let run: LanguageOption[] = [];
  // Starts a new array instead of emptying the old one, which the pushed part still holds.
  const closeRun = () => {
    if (run.length > 0) parts.push({ key: `run${parts.length}`, items: run });
    run = [];
  };
  for (const item of items) {
    const members = families.get(item.family) ?? [];
    // Options without a family all share the undefined group, so its size says nothing about them;
    // a family with one member needs no heading either.
    if (!item.family || members.length < 2) run.push(item);
    else if (!placed.has(item.family)) {
      placed.add(item.family);
      // The run so far must go in first to keep the order: German, pt-BR, English, pt-PT become
      // German, then both Portuguese, then English.
      closeRun();
      parts.push({ key: item.family, items: members, label: item.familyLabel || item.family });
    }
  }
  closeRun();
  return parts;
}

interface LayoutOptions {
  /** Ranked. */
  sorted: readonly LanguageOption[];
  query: string;
  recents: readonly string[];
  /**
   * At least 1, since the loop that cuts the rows advances by it.
   */
  columns: number;
  expanded: boolean;
  /** Whether the unsupported languages may be hidden at all. */
  toggle?: boolean;
  labels: { recent: string; available: string; unavailable: string };
}

export function layoutMenu({
  sorted,
  query,
  recents,
  columns,
  expanded,
  toggle = true,
  labels,
}: LayoutOptions): LanguageMenuLayout {
  const searching = normalizeSearch(query) !== '';
  const unavailable = sorted.filter(({ disabled }) => disabled);
  // A search puts all enabled options into one section, so the ranking isn't broken up by pinned
  // or recent ones.
  const sections = Object.groupBy(
    sorted.filter(({ disabled }) => !disabled),
    ({ pinned, value }) =>
      searching ? 'available' : pinned ? 'pinned' : recents.includes(value) ? 'recent' : 'available',
  );
  const layout: LanguageMenuLayout = { rows: [], navigation: [], size: 0 };

  const place = (section: string, items: readonly LanguageOption[] = [], label?: string) => {
    if (items.length === 0) return;
    if (label) layout.rows.push({ kind: 'header', key: `${section}-header`, label });
    for (const part of groupFamilies(items)) {
      if (part.label) layout.rows.push({ kind: 'family', key: `${section}-family:${part.key}`, label: part.label });
      for (let first = 0; first < part.items.length; first += columns) {
        const row = part.items.slice(first, first + columns);
        // With 3 columns, 5 options from place 0 give rows that start at 0 and 3.
        layout.rows.push({ kind: 'items', key: `${section}:${row[0]?.value}`, items: row, start: layout.size });
        layout.size += row.length;
        layout.navigation.push(...row.filter(({ disabled }) => !disabled).map(({ value }) => value));
      }
    }
  };

  place('pinned', sections.pinned);
  place('recent', sections.recent, labels.recent);
  // Needs a heading only when another headed section sets it apart.
  place('available', sections.available, sections.recent || unavailable.length > 0 ? labels.available : undefined);
  if (unavailable.length > 0) {
    if (!searching && toggle) {
      // Takes a place of its own: after 5 options it stands at 5, and unavailable ones start at 6.
      layout.rows.push({ kind: 'more', key: 'more', hidden: unavailable.length, expanded, position: layout.size++ });
      layout.navigation.push(MORE_ROW);
    }
    if (searching || expanded || !toggle) place('unavailable', unavailable, labels.unavailable);
  }
  return layout;
}
