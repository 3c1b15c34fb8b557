import { anyOf, type Gender, type Genders } from './genders.ts';

/** So much of a narration behind a name may tell who that is. */
const NEAR = 80;
/** Of the words that tell, so large a part has to agree. */
const CLEAR = 0.7;
/** What somebody has: "Ann's hat". */
const OF_THEIRS = /^['’]s /;
const WORD_BEFORE = /[\p{L}\p{M}]+[. ]+$/u;

/** Whether each of the people in some narrations is a woman or a man, by the words around their names. */
function gendersOf(
  narrations: readonly string[],
  anybody: RegExp,
  speakerOf: (called: string) => string,
  { ofWords, ofReferences }: Genders,
): (name: string) => Gender | 'unclear' | undefined {
  const found = new Map<string, Record<Gender, number>>();
  const note = (name: string, gender: Gender | undefined) => {
    if (!gender) return;
    const counts = found.get(name) ?? { she: 0, he: 0 };
    counts[gender]++;
    found.set(name, counts);
  };
  for (const narration of narrations) {
    const names = [...narration.matchAll(anybody)];
    for (const [at, { 0: called, index }] of names.entries()) {
      const name = speakerOf(called);
      const [before = ''] = WORD_BEFORE.exec(narration.slice(Math.max(0, index - 20), index)) ?? [];
      // "Mrs. Reed", but not "said she. Reed nodded".
      if (!before.includes('.') || !ofReferences(before)) note(name, ofWords(before));
      const end = index + called.length;
      const behind = narration.slice(end, Math.min(end + NEAR, names[at + 1]?.index ?? narration.length));
      if (!OF_THEIRS.test(behind)) note(name, ofReferences(behind));
    }
  }
  return (name) => {
    const { she, he } = found.get(name) ?? { she: 0, he: 0 };
    const most = Math.max(she, he);
    if (most === 0) return undefined;
    if (most < (she + he) * CLEAR) return 'unclear';
    return most === she ? 'she' : 'he';
  };
}

const ENDS_SENTENCE = /[.!?…。！？؟][”"»“]?$/u;
const SENTENCE = /(?<=[.!?…؟][”"»“]?)\s+|(?<=[。！？])/u;
/** Before a name that a sentence is about: a verb, an article, "then". */
const OPENING = /^[^\p{L}]*(?:[\p{L}\p{M}’']+\.?\s+)?$/u;
/** As in "Ann and Tom": then it isn't about one of them. */
const JOINED = /^ \p{Ll}{1,3} $/u;

/** What a story tells of those who speak in it. */
export interface People {
  /** Everybody whom a text calls by their names. */
  namedIn: (text: string) => string[];
  /** Whom the sentences of a narration are about, one after the other. */
  subjectsOf: (narration: string) => string[];
  /** "unclear" where words tell both, and nothing where none does. */
  genderOf: (name: string) => Gender | 'unclear' | undefined;
  /** Called by what they are, as "the old fox". */
  isRole: (name: string) => boolean;
  /** Whether a narration begins with "she" or "he". */
  isOfPronoun: (narration: string) => boolean;
  /** Whether a narration begins with a sentence about nobody of them. */
  isOfStranger: (narration: string) => boolean;
}

/** `names`: everybody who speaks, by what they are called. */
export function peopleIn(
  narrations: readonly string[],
  names: ReadonlyMap<string, string>,
  genders: Genders,
  tellers: ReadonlySet<string>,
): People {
  const known = new Map(Array.from(names, ([called, speaker]) => [called.toLowerCase(), speaker]));
  const speakerOf = (called: string) => known.get(called.toLowerCase())!;
  const roles = new Set(Array.from(names).flatMap(([called, speaker]) => (/^\p{Ll}/u.test(called) ? [speaker] : [])));
  const anybody = new RegExp(anyOf(names.keys()), 'gu');
  let genderAround: ReturnType<typeof gendersOf> | undefined;
  const firstWord = (text: string) => /[\p{L}\p{M}]+/u.exec(text)?.[0].toLowerCase() ?? '';
  const isOfPronoun = (text: string) => genders.ofPronouns(firstWord(text)) !== undefined;
  return {
    namedIn: (text) =>
      Array.from(text.matchAll(anybody), ([called]) => speakerOf(called)).filter((name) => !roles.has(name)),
    subjectsOf: (narration) =>
      narration.split(SENTENCE).flatMap((sentence) => {
        const [first, second] = sentence.matchAll(anybody);
        if (!first || !OPENING.test(sentence.slice(0, first.index))) return [];
        const behind = sentence.slice(first.index + first[0].length, second?.index);
        return OF_THEIRS.test(behind) || (second && JOINED.test(behind)) ? [] : [speakerOf(first[0])];
      }),
    genderOf: (name) =>
      genders.ofWords(name) ??
      genders.ofWords(name.toLowerCase()) ??
      (genderAround ??= gendersOf(narrations, anybody, speakerOf, genders))(name),
    isRole: (name) => roles.has(name),
    isOfPronoun,
    isOfStranger: (narration) => {
      const [first = '', next] = narration.trim().split(SENTENCE);
      const isWhole = next !== undefined || ENDS_SENTENCE.test(first);
      return isWhole && first.search(anybody) < 0 && !isOfPronoun(first) && !tellers.has(firstWord(first));
    },
  };
}
