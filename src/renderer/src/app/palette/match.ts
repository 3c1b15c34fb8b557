import { fold } from '#page/lib/format/fold.ts';

export interface Searchable {
  id: string;
  label: string;
  keywords?: readonly string[];
}

/** Every word typed has to occur somewhere, in any order. */
export function commandMatches({ id, label, keywords = [] }: Searchable, query: string): boolean {
  const text = fold([label, id, ...keywords].join(' '));
  return fold(query)
    .split(/\s+/)
    .every((word) => text.includes(word));
}
