/** Upper and lower case, accents and the wide forms of letters all read the same. */
export const fold = (text: string): string => text.toLocaleLowerCase().normalize('NFKD').replace(/\p{M}/gu, '');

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
