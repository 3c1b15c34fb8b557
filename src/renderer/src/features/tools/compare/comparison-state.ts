import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { revokeObjectUrl } from '#page/lib/files/object-url.ts';

type Pair = readonly [a: string, b: string];

export interface ComparisonState {
  /** What both voices say. */
  text: string;
  voices: Pair;
  searches: Pair;
  /** The finished takes' addresses; empty where there is none. */
  urls: Pair;
}

const NONE: Pair = ['', ''];

/** Whoever comes back to the tool finds it as it was. A restart forgets it. */
export const comparisonStore = createStore<ComparisonState>(() => ({
  text: '',
  voices: NONE,
  searches: NONE,
  urls: NONE,
}));

export const useComparison = (): ComparisonState => useStore(comparisonStore);

/** Takes a value, or what makes it of the old one. A take that is replaced frees its sound. */
export function setComparison<Name extends keyof ComparisonState>(
  name: Name,
  value: ComparisonState[Name] | ((old: ComparisonState[Name]) => ComparisonState[Name]),
): void {
  const before = comparisonStore.getState();
  const next = typeof value === 'function' ? value(before[name]) : value;
  comparisonStore.setState({ [name]: next });
  if (name !== 'urls') return;
  const { urls } = comparisonStore.getState();
  for (const address of before.urls) if (!urls.includes(address)) revokeObjectUrl(address);
}

export type Side = 0 | 1;

/** The pair with another value on one side. */
export const onSide =
  (side: Side, value: string) =>
  ([a, b]: Pair): Pair =>
    side === 0 ? [value, b] : [a, value];
