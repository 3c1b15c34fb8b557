/** Tells whether a text uses a word with a capital letter as a name. */
export type IsName = (word: string) => boolean;

/** A name may also be a word, as Rose is, but then the text doesn't write it small so much more often. */
const OFTEN = 20;

/** "Accordingly" opens a sentence. Only a text that has it within one means a name, such as Connolly. */
const LIKE_ADVERB = /^(?!Beverly|Kimberly)\p{Lu}\p{Ll}{3,}ly$/u;

/** What stands before a word within a sentence. */
const AMID = /(?:\p{Ll}|[,;]["”]?)\s$/u;

/** Where each word of a text begins. A long text has too many names to search it anew for each. */
function placesIn(text: string): Map<string, number[]> {
  const places = new Map<string, number[]>();
  // `matchAll` takes twice the time, as it makes an object for each word.
  const [gap, word] = [/[^\p{L}\p{M}]*/uy, /[\p{L}\p{M}]+/uy];
  for (;;) {
    gap.lastIndex = word.lastIndex;
    gap.test(text);
    const start = gap.lastIndex;
    word.lastIndex = start;
    if (!word.test(text)) return places;
    const found = text.slice(start, word.lastIndex);
    const known = places.get(found);
    if (known) known.push(start);
    else places.set(found, [start]);
  }
}

/** Words such as "Silence" only open their sentence: within one the text writes them small. */
export function namesIn(text: string): IsName {
  const known = new Map<string, boolean>();
  let places: ReadonlyMap<string, readonly number[]> | undefined;
  const placesOf = (word: string): readonly number[] => {
    places ??= placesIn(text);
    const [first = ''] = /^[\p{L}\p{M}]+/u.exec(word) ?? [];
    const found = places.get(first) ?? [];
    // "Mara-Lou" has the place of its first part.
    const isWhole = (place: number) =>
      text.startsWith(word, place) && !/^[\p{L}\p{M}]/u.test(text.slice(place + word.length, place + word.length + 2));
    return word === first ? found : found.filter(isWhole);
  };
  const isAmid = (place: number) => AMID.test(text.slice(Math.max(0, place - 4), place));
  return (word) => {
    let isName = known.get(word);
    if (isName === undefined) {
      const enough = Math.max(placesOf(word.toLowerCase()).length / OFTEN, LIKE_ADVERB.test(word) ? 1 : 0);
      let amid = 0;
      for (const place of placesOf(word)) {
        if (amid >= enough) break;
        if (isAmid(place)) amid++;
      }
      isName = amid >= enough;
      known.set(word, isName);
    }
    return isName;
  };
}
