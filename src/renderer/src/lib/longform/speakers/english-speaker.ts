import { isAdverb, isCapital, personAt, plain, PRONOUNS, TITLES } from './named-person.ts';
import type { IsName } from './names-in.ts';

export const TAG_VERBS =
  'said asked replied answered whispered shouted murmured cried added continued muttered exclaimed called yelled laughed sighed began growled responded declared ' +
  'agreed begged demanded echoed enquired gasped groaned inquired insisted objected pleaded ' +
  'protested remarked retorted roared screamed snapped sobbed stammered';
const VERBS = new Set(TAG_VERBS.split(' '));
/** With these, the person before the verb speaks to the one after it. */
const ADDRESSING = new Set(['asked', 'answered', 'called']);

const TOKEN = /\p{L}(?:[\p{L}\p{M}'’]|-(?=\p{L}))*\.?|[,;:!?()—–]|--/gu;
const endsClause = (token: string) => !/^\p{L}/u.test(token) || (token.endsWith('.') && !TITLES.has(plain(token)));

/** The words that stand together at the start of a narration. */
function firstClause(narration: string): string[] {
  const tokens =
    narration
      .slice(0, NEAR)
      .replace(/^[ ,—–-]+/, '')
      .match(TOKEN) ?? [];
  const end = tokens.findIndex(endsClause);
  const words = end < 0 ? tokens : tokens.slice(0, /^\p{L}/u.test(tokens[end]!) ? end + 1 : end);
  return words.map((word) => (endsClause(word) ? word.slice(0, -1) : word));
}

/** What leads to a quote stands in this many characters before it. */
const NEAR = 200;

/** The words that stand together at the end of a narration, which goes on with a quote. */
function lastClause(narration: string): string[] {
  const tokens =
    narration
      .slice(-NEAR)
      .replace(/[ ,:—–-]+$/, '')
      .match(TOKEN) ?? [];
  return tokens.slice(tokens.findLastIndex(endsClause) + 1);
}

/** So many words may tell how somebody says it: "said to Bob in a low voice". */
const MANNER = 6;

const PLACING = new Set(['in', 'at', 'on']);
const PREPOSITIONS = new Set([...PLACING, ...'after before with without from for to by'.split(' ')]);

/** The place of the word before an adverb and a phrase such as "after a pause", which name nobody. */
function beforeManner(words: readonly string[], end: number, isName: IsName): number {
  const last = isAdverb(words[end]) ? end - 1 : end;
  const phrase = words.findLastIndex((word, at) => at < last && PREPOSITIONS.has(word.toLowerCase()));
  const noun = phrase < 0 ? undefined : personAt(words, phrase + 1, isName);
  return noun?.end === last + 1 && !isCapital(noun.name) && !PRONOUNS.has(noun.name) ? phrase - 1 : last;
}

/** Whoever is about to speak: "Then Ann said,". */
export function speakerBefore(narration: string, isName: IsName): string | undefined {
  const words = lastClause(narration);
  const verb = words.findLastIndex((word) => VERBS.has(word));
  if (verb < 0 || words.length - verb > MANNER + 1) return undefined;
  const next = personAt(words, verb + 1, isName);
  const isInverted = isCapital(next?.name) || PRONOUNS.has(next?.name ?? '') || words[verb - 1]?.endsWith('ly');
  if (next && !ADDRESSING.has(words[verb]!) && isInverted) return next.name;
  const noun = beforeManner(words, verb - 1, isName);
  // "Ann turned and said"
  if (words[noun] === 'and') return personAt(words, 0, isName)?.name;
  for (let at = Math.max(0, noun - 4); at <= noun; at++) {
    const person = personAt(words, at, isName);
    // "In London Ann said"
    const isPlace = PLACING.has(words[at - 1]?.toLowerCase() ?? '');
    if (person?.end === noun + 1 && !isPlace) return person.name;
  }
  return next?.name;
}

/** Whoever has just spoken: "said Ann". */
export function speakerAfter(narration: string, isName: IsName): string | undefined {
  const words = firstClause(narration);
  if (VERBS.has(words[0] ?? '')) return personAt(words, 1, isName)?.name;
  const person = personAt(words, 0, isName);
  if (!person) return undefined;
  const verb = isAdverb(words[person.end]) ? person.end + 1 : person.end;
  return VERBS.has(words[verb] ?? '') ? person.name : undefined;
}
