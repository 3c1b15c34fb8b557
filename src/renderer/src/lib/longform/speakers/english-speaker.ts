import { wordsIn } from '#shared/utils/listed-words.ts';
import { ARTICLES, isAdverb, isCapital, personAt, PRONOUNS } from './named-person.ts';
import type { IsName } from './names-in.ts';

export const TAG_VERBS = wordsIn(
  'said, asked, replied, answered, added, admitted, advised, agreed, announced, asks, assented, barked, began, ' +
    'begged, bellowed, called, chuckled, commented, complained, concluded, confessed, continued, corrected, ' +
    'countered, cried, declared, demanded, drawled, echoed, ejaculated, enquired, entreated, exclaimed, explained, ' +
    'gasped, groaned, growled, grumbled, hissed, inquired, insisted, interjected, interposed, interrupted, laughed, ' +
    'moaned, mumbled, murmured, muttered, objected, observed, panted, persisted, pleaded, promised, proposed, ' +
    'protested, pursued, queried, reiterated, rejoined, remarked, reminded, repeated, replies, responded, resumed, ' +
    'retorted, returned, roared, says, screamed, shouted, shrieked, sighed, snapped, snarled, sneered, sobbed, ' +
    'stammered, stated, suggested, thundered, told, urged, wailed, warned, whimpered, whispered, whispers, ' +
    'yelled, went on, broke in, put in',
);
const VERBS = new Set(TAG_VERBS);
/** With these, the person before the verb speaks to the one after it. */
const ADDRESSING = new Set('asked asks answered called told urged interrupted reminded warned advised'.split(' '));

/** "She went on sketching" tells of no speech. */
const NO_OTHER_ACTION = String.raw`(?! (?:to|with (?:my|his|her|their|the)|\p{Ll}+ing)(?!\p{L}))`;
const TWO_WORDS = TAG_VERBS.filter((verb) => verb.includes(' ')).join('|');
const TOKEN = new RegExp(
  String.raw`(?:${TWO_WORDS})(?!\p{L})${NO_OTHER_ACTION}\.?|\p{L}(?:[\p{L}\p{M}'’]|-(?=\p{L}))*\.?|[,;:!?()—–]|--`,
  'gu',
);
/** A title with a point ends nothing, unlike "said the king. The queen wept." */
const endsClause = (token: string) => !/^\p{L}/u.test(token) || /^(?!(?:mrs?|ms|mx|dr|st)\.).*\.$/i.test(token);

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

/** The words of the last sentence of a narration, which goes on with a quote, as they stand together. */
function lastClauses(narration: string): string[][] {
  const tokens =
    narration
      .slice(-NEAR)
      .replace(/[ ,:—–-]+$/, '')
      .match(TOKEN) ?? [];
  const clauses: string[][] = [[]];
  for (const token of tokens.slice(tokens.findLastIndex((one) => endsClause(one) && !/^[,;()—–-]/.test(one)) + 1))
    if (endsClause(token)) clauses.push([]);
    else clauses.at(-1)!.push(token);
  return clauses;
}

/** "She said nothing", "he added that it rained" */
const INDIRECT = new Set(['nothing', 'that']);

/** So many words may tell how somebody says it: "said to Bob in a low voice". */
const MANNER = 6;

const PLACING = new Set(['in', 'at', 'on']);
const PREPOSITIONS = new Set([...PLACING, ...'after before with without from for to by'.split(' ')]);

/** The place of the word before an adverb and a phrase such as "after a pause", which name nobody. */
function beforeManner(words: readonly string[], end: number, isName: IsName): number {
  const last = isAdverb(words[end]) || words[end] === 'then' ? end - 1 : end;
  const phrase = words.findLastIndex((word, at) => at < last && PREPOSITIONS.has(word.toLowerCase()));
  const noun = phrase < 0 ? undefined : personAt(words, phrase + 1, isName);
  return noun?.end === last + 1 && !isCapital(noun.name) && !PRONOUNS.has(noun.name) ? phrase - 1 : last;
}

const SUBJECTS = new Set(['i', 'we', 'he', 'she', 'they']);

/** Whoever does something in these words, before they speak: "Ann turned", "A minute later he came in". */
function subjectOf(words: readonly string[], isName: IsName): string | undefined {
  const first = personAt(words, words[0] === 'and' ? 1 : 0, isName)?.name;
  return isCapital(first) ? first : (words.findLast((word) => SUBJECTS.has(word.toLowerCase())) ?? first);
}

/** "Ann turned, looked at him, and said": whoever is called by what they are may be a thing that far away. */
function subjectBefore(clauses: readonly string[][], isName: IsName): string | undefined {
  const subjects = clauses.map((words) => subjectOf(words, isName));
  return subjects.findLast((name) => isCapital(name) || SUBJECTS.has(name ?? ''));
}

/** After these words it is part of a sentence: 'Ann returned to the "Swan"'. */
const AMID_SENTENCE = /(?<!\p{L})(?:an?|the|this|my|your|his|our|their|its|of|to|in|at|with) +$/iu;
const LONGEST_WORD = 10;

/** Whether what stands in quotes behind a narration is said by somebody. */
export const leadsToSpeech = (narration: string): boolean => !AMID_SENTENCE.test(narration.slice(-LONGEST_WORD));

/** Whoever is about to speak: "Then Ann said,". */
export function speakerBefore(narration: string, isName: IsName): string | undefined {
  const clauses = lastClauses(narration);
  const words = clauses.pop()!;
  const verb = words.findLastIndex((word) => VERBS.has(word));
  if (verb < 0 || words.length - verb > MANNER + 1 || INDIRECT.has(words[verb + 1] ?? '')) return undefined;
  const next = personAt(words, verb + 1, isName);
  const isInverted = isCapital(next?.name) || PRONOUNS.has(next?.name ?? '') || words[verb - 1]?.endsWith('ly');
  if (next && !ADDRESSING.has(words[verb]!) && isInverted) return next.name;
  const noun = beforeManner(words, verb - 1, isName);
  if (noun < 0 || words[noun] === 'and')
    return subjectOf(words.slice(0, Math.max(0, noun)), isName) ?? subjectBefore(clauses, isName) ?? next?.name;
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
  const verb = words.findIndex((word) => VERBS.has(word));
  const [first = '', next = ''] = [words[0], words[verb + 1]];
  // A new sentence, as in: "Thief!" The dog barked.
  if (verb < 0 || INDIRECT.has(next) || (isCapital(first) && ARTICLES.has(first.toLowerCase()))) return undefined;
  if (verb === 0) return personAt(words, 1, isName)?.name;
  // "Ann returned with a stick"
  if (words[verb] === 'returned' && PREPOSITIONS.has(next)) return undefined;
  const person = personAt(words.slice(0, verb), 0, isName);
  return person && words.slice(person.end, verb).every(isAdverb) ? person.name : undefined;
}

const CONTINUING = /\b(?:went on|continued|resumed|pursued|added)\b/;
const BESIDE = 60;

/** Whether a narration beside a quote tells that whoever has spoken before goes on. */
export const tellsOfContinuing = (narration: string, side: 'before' | 'after'): boolean =>
  CONTINUING.test(side === 'before' ? narration.slice(-BESIDE) : narration.slice(0, BESIDE));
