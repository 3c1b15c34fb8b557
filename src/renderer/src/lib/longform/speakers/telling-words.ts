import { asPattern, BLANKLESS } from '#shared/utils/listed-words.ts';
import {
  agreeing,
  anyOf,
  ARTICLE,
  BEFORE_NAME,
  BEFORE_NOUN,
  GERMAN_ARTICLE,
  germanRole,
  MAY_ADDRESS,
  NAMES,
  NOBODY_NAMED,
  NOT_PLACE,
  OF_ROLE,
  POSSESSIVE,
  QUALITY,
  ROLE,
  UNCASED,
  WORD_ENDS,
  type KnownPeople,
} from './name-patterns.ts';

const ANY_WORD = String.raw`[\p{L}\p{M}]+?`;
const WORD_STARTS = String.raw`(?<![\p{L}\p{M}])`;
/** Arabic writes "and" and "so" together with the next word. */
const ARABIC_AND = '[وف]?';
/** It joins what somebody did to what they say: in "Anna sah Peter an und fragte" Peter says nothing. */
const AND = '(?:und|et|en|och|dan|và|та|ve) ';
/** Before a verb, as in "le dijo Marta" and "Иван тихо сказал". */
const SMALL_WORD = String.raw`(?:(?!${AND})\p{Ll}{2,} )?`;
/** Other words as short as these are prepositions: "сказал дед Матвей", but not "сказал при Анне". */
const SHORT_TITLES = 'дед|дід|кум|пан|сэр|сер|pan';
/** As in "dit-il", "disse-me Ana" and "dit puis Marie", but not "disse para Ana". */
const GAP = String.raw`(?:-(?:t-)?|(?:-\p{Ll}+)? (?:(?!para )(?:\p{Ll}{4,}|${SHORT_TITLES}) )?)`;
/** To whom and how somebody speaks before a quote: "Marta dijo a Juan en voz baja:". */
const MANNER = String.raw`(?: \p{Ll}[\p{L}\p{M}’']*(?: [\p{L}\p{M}’']+){0,5}(?=\s*:))?`;
/** Where no capitals tell it from a name, it can only follow one: "قال أحمد لأخته:". */
const UNCASED_MANNER = MANNER.replace(String.raw`\p{Ll}`, String.raw`\p{Lo}`);
/** In Chinese, Japanese and Korean a sentence may end before the quote. */
const LEADS_ON = String.raw`(?:[,:，：。]|(?<=\p{Script=Hangul})\.)`;
/** In Turkish, whoever is spoken to has an ending: "Ayşe'ye". */
const SPOKEN_TO = String.raw`\p{L}+['’]\p{Ll}`;

/** Stands for the quote in a list, after whoever is named before it. */
const QUOTE = '…';

/** Patterns for a narration that tells who speaks. Each takes the name, if there is one. */
export interface Telling {
  before: RegExp;
  after: RegExp;
  /** Amid what is said, as in "Oui, dit Marie, je viens". */
  amid: RegExp;
  /** The verb alone, whoever speaks. */
  verb: RegExp;
  /** Before a quote that has its verb behind it, as in "太郎は「雨だ」と言った". */
  ahead: RegExp | undefined;
}

/** A sentence may begin with the verb. */
const opening = (pattern: string) => pattern.replace(/^\p{L}/u, (first) => `[${first}${first.toUpperCase()}]`);

function groupsOf(pairs: readonly (readonly [key: string, value: string])[]): [key: string, values: string[]][] {
  const groups = new Map<string, string[]>();
  for (const [key, value] of pairs) {
    const group = groups.get(key);
    if (group) group.push(value);
    else groups.set(key, [value]);
  }
  return [...groups];
}

/** What stands before a name and what follows it. The fewer names the patterns have, the sooner they are ready. */
function framesOf(frames: readonly (readonly [start: string, end: string])[]): [starts: string, ends: string][] {
  const byStart = groupsOf(frames.toSorted(([one], [other]) => other.length - one.length));
  return groupsOf(byStart.map(([start, ends]) => [anyOf(ends), opening(start)])).map(([ends, starts]) => [
    anyOf(starts),
    ends,
  ]);
}

/** What comes now is no object of the words before it. */
const SUBJECT_STARTS = String.raw`(?:^|[.!?…,»”]|(?<!\p{L})(?:y|e|et|en|pero|mais|ma|mas|maar)\s)\s*`;
/** Whoever is called by what they are, at the start of a sentence. */
const rolesBefore = (openers: string, withRole: readonly string[], verb: string) => [
  // "La mujer dijo:", "Alors le vieux roi répondit :"
  String.raw`(?<=${SUBJECT_STARTS}(?:${openers} )?)(?:${ARTICLE}|${POSSESSIVE})${QUALITY}(\p{Ll}{3,}) ${SMALL_WORD}${verb}${WORD_ENDS}`,
  // "Toen zei de vrouw:"
  `(?<=${SUBJECT_STARTS})(?:${openers} )?${anyOf(withRole)}${QUALITY}${ROLE}`,
];

/** From verbs as translators list them. `pronouns`: the words that may stand for a name. */
export function readTelling(verbs: readonly string[], pronouns: readonly string[], people: KnownPeople): Telling {
  const isBlankless = verbs.some((verb) => BLANKLESS.test(verb));
  const wordEnds = isBlankless ? '' : WORD_ENDS;
  // As in "と、太郎は言った".
  const pause = isBlankless ? '[、，]?' : '';
  const name = `(${[NAMES, UNCASED, ...(isBlankless ? [] : pronouns.map(asPattern))].join('|')})`;

  const alone = verbs.filter((verb) => !verb.includes('*'));
  const withRole = verbs.filter((verb) => OF_ROLE.test(verb)).map((verb) => opening(asPattern(verb.slice(0, -1))));
  const withName = verbs
    .filter((verb) => verb.includes('*') && !MAY_ADDRESS.test(verb))
    .map((verb) => {
      const [start = '', ...rest] = verb.split('*').map(asPattern);
      return [start.replace(BEFORE_NOUN, (article) => germanRole(article.trim())), rest.join(ANY_WORD)] as const;
    });
  const frames = withName.filter(([, end]) => !end.endsWith(QUOTE));
  const ahead = withName.flatMap(([, end]) => (end.endsWith(QUOTE) ? [end.slice(0, -1)] : []));
  // "と言った" has no name before it, but "と太郎は言った" has one within.
  const isNamedWithin = (verb: string) => frames.some(([start]) => start && verb.startsWith(start));

  const verb = anyOf(alone.map((one) => opening(asPattern(one))));
  const joined = alone.filter((one) => !isNamedWithin(one)).map((one) => ['', asPattern(one)] as const);
  const named = framesOf(isBlankless ? [...frames, ...joined] : frames).map(
    ([start, end]) => (isBlankless ? '' : NOT_PLACE) + start + pause + name + end + wordEnds,
  );
  // "Nach einer Weile sagte er"
  const nobodyElse = pronouns.length > 0 ? `(?! (?:${pronouns.map(asPattern).join('|')})${WORD_ENDS})` : '';
  // "Aufatmend sagte er"
  const endsWithPronoun = (one: string) => pronouns.some((pronoun) => one.endsWith(` ${pronoun}`));
  const verbAlone = anyOf(alone.filter((one) => !endsWithPronoun(one)).map((one) => opening(asPattern(one))));
  if (!isBlankless)
    named.push(
      `${NOT_PLACE}${BEFORE_NAME}${name} ${SMALL_WORD}${verbAlone}${WORD_ENDS}${nobodyElse}(?! ${germanRole(GERMAN_ARTICLE)}\\p{Lu})`,
    );
  const verbFirst = `(?:${verb}(?: ${germanRole(GERMAN_ARTICLE)}|${GAP})${name}${WORD_ENDS}|${anyOf(withRole)}${ROLE}|${verb}${agreeing(people)})`;
  const verbAndName = `${verb} (?:${germanRole(GERMAN_ARTICLE)})?${name}${WORD_ENDS}${UNCASED_MANNER}`;
  // "Entonces", but not "ella": "Ella dijo la verdad:"
  const openers = pronouns.filter((one) => ![...people.women, ...people.men].includes(one));
  const ofRole =
    withRole.length > 0 ? rolesBefore(anyOf(openers.map((one) => opening(asPattern(one)))), withRole, verbAlone) : [];
  const before = [...ofRole, ...named, ...(isBlankless ? [] : [verbAndName]), verb + WORD_ENDS + UNCASED_MANNER].join(
    '|',
  );
  const after = [...(isBlankless ? [] : [verbFirst]), ...named, verb + NOBODY_NAMED].join('|');
  return {
    before: new RegExp(String.raw`${WORD_STARTS}${ARABIC_AND}(?:${before})${MANNER}\s*${LEADS_ON}?\s*$`, 'u'),
    after: new RegExp(String.raw`^[\s,،、，–—-]*${ARABIC_AND}${isBlankless ? '' : SMALL_WORD}(?:${after})`, 'u'),
    amid: new RegExp(String.raw`(?<=[,!?…،؟]\s)${verbFirst}`, 'u'),
    verb: new RegExp(String.raw`^\s*${SMALL_WORD}${verb}${WORD_ENDS}`, 'u'),
    ahead:
      ahead.length > 0
        ? new RegExp(String.raw`${WORD_STARTS}(?!${SPOKEN_TO})${name}${anyOf(ahead)}[,、]?\s*$`, 'u')
        : undefined,
  };
}
