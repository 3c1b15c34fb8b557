import type { FamilyListItem } from './family-list-item.ts';

const score = ({ active, ready, recommended }: FamilyListItem['rank']) =>
  (active ? 4 : 0) + (ready ? 2 : 0) + (recommended ? 1 : 0);

/** What is in use first, then what is ready, then what is recommended. */
export const sortByRank = (items: readonly FamilyListItem[]): FamilyListItem[] =>
  items.toSorted((one, other) => score(other.rank) - score(one.rank));
