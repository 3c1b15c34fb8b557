import { hasWords } from '#page/lib/format/has-words.ts';

export interface Searchable {
  id: string;
  label: string;
  keywords?: readonly string[];
}

/** Every word typed has to occur somewhere, in any order. */
export const commandMatches = ({ id, label, keywords = [] }: Searchable, query: string): boolean =>
  hasWords([label, id, ...keywords].join(' '), query);
