export type SelectOption = string | { value: string; label?: string; group?: string; groupLabel?: string };
export type Candidate<Option> = { option: Option; value: string; label: string };
export type Entry<Option> = Candidate<Option> & { kind: 'recent' | 'popular' | 'main' };

/** The most options of the main list that are drawn at once. */
export const MAX_DISPLAY = 200;
const MAX_RECENTS = 8;
const PINNED_RECENTS = 5;
const PINNED = 12;

export const optionValue = (option: SelectOption) => (typeof option === 'string' ? option : option.value);

export function optionLabel<Option extends SelectOption>(option: Option, renderLabel?: (option: Option) => string) {
  if (renderLabel) return renderLabel(option);
  return typeof option === 'string' ? option : (option.label ?? option.value);
}

/** What is searched, prepared once for a list of options. */
export function indexOptions<Option extends SelectOption>(
  options: readonly Option[],
  renderLabel?: (option: Option) => string,
) {
  const candidates = options.map((option) => ({
    option,
    value: optionValue(option),
    label: optionLabel(option, renderLabel),
  }));
  const byValue = new Map<string, Candidate<Option>>();
  for (const candidate of candidates) if (!byValue.has(candidate.value)) byValue.set(candidate.value, candidate);
  return {
    candidates,
    byValue,
    searched: candidates.map(({ value, label }) => `${label}\n${value}`.toLowerCase()),
  };
}

type Index<Option> = ReturnType<typeof indexOptions<Option & SelectOption>>;

export function findOptions<Option extends SelectOption>({ candidates, searched }: Index<Option>, query: string) {
  const wanted = query.toLowerCase();
  return wanted ? candidates.filter((_, at) => searched[at]?.includes(wanted)) : candidates;
}

/** Recent choices, then popular ones: shown above the list while nothing is searched. */
export function pinnedEntries<Option extends SelectOption>(
  { byValue }: Index<Option>,
  recents: readonly string[],
  popular: readonly string[],
): Entry<Option>[] {
  const pinned = new Map<string, Entry<Option>>();
  const pin = (values: readonly string[], kind: 'recent' | 'popular', limit: number) => {
    for (const value of values) {
      if (pinned.size >= limit) return;
      const candidate = byValue.get(value);
      if (candidate && !pinned.has(value)) pinned.set(value, { ...candidate, kind });
    }
  };
  pin(recents, 'recent', PINNED_RECENTS);
  pin(popular, 'popular', PINNED);
  return [...pinned.values()];
}

/** The found options that are not pinned already, each value once. */
export function mainEntries<Option extends SelectOption>(
  found: readonly Candidate<Option>[],
  pinned: readonly Entry<Option>[],
): Entry<Option>[] {
  const taken = new Set(pinned.map((entry) => entry.value));
  const entries: Entry<Option>[] = [];
  for (const candidate of found) {
    if (entries.length === MAX_DISPLAY) break;
    if (taken.has(candidate.value)) continue;
    taken.add(candidate.value);
    entries.push({ ...candidate, kind: 'main' });
  }
  return entries;
}

export function readRecents(key: string): string[] {
  if (!key) return [];
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(key) ?? '[]');
    return Array.isArray(stored) ? stored.filter((value) => typeof value === 'string') : [];
  } catch {
    return [];
  }
}

export function addRecent(recents: readonly string[], value: string): string[] {
  return [value, ...recents.filter((recent) => recent !== value)].slice(0, MAX_RECENTS);
}

export function writeRecents(key: string, recents: readonly string[]): void {
  try {
    localStorage.setItem(key, JSON.stringify(recents));
  } catch {
    // They are then remembered for as long as the control lives.
  }
}
