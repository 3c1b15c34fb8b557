import { asPattern, BLANKLESS } from '#shared/utils/listed-words.ts';

/** As in "M. Dupont". */
const TITLE = String.raw`(?:(?:M|D|Mr|Mrs|Dr|Dra|Sr|Sra|Hr|Fr|Prof)\. )?`;
/** A single Cyrillic letter is a word, such as "and". */
const CAPITALIZED = String.raw`(?!\p{Script=Cyrillic}(?![\p{L}\p{M}]))(?:[dD]['’])?\p{Lu}[\p{L}\p{M}’'-]*`;
/** Of a person, in scripts with capital letters. */
export const NAMES = `${TITLE}${CAPITALIZED}(?: ${CAPITALIZED})*`;
/**
 * In scripts without capital letters a name is a single word, or has dots between its parts. In Arabic, "to his brother"
 * is one word, too.
 */
const UNCASED = String.raw`(?!ل(?:\p{Lo}*(?:ه|ها|هم)|ي|نا)(?!\p{L}))\p{Lo}[\p{Lo}\p{Lm}\p{M}・·]{0,15}?`;
const ANY_WORD = String.raw`[\p{L}\p{M}]+?`;
const WORD_STARTS = String.raw`(?<![\p{L}\p{M}])`;
const WORD_ENDS = String.raw`(?![\p{L}\p{M}])`;
/** Arabic writes "and" and "so" together with the next word. */
const ARABIC_AND = '[وف]?';
/** Many languages leave the pronoun out: "«Sí», dijo." */
const NOBODY_NAMED = String.raw`(?=\s*(?:[^\p{L}\p{M}\s]|$))`;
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

/** After these articles somebody may be called by what they are. In German, where nouns have capitals, they are names. */
const OF_ROLE = /(?: (?:el|la|un|una|le|il|lo|o|a|de|het) | l’)\*$/;
/** Or what stands in its place. */
const GERMAN_ARTICLE = '(?:der|die|das|(?:ein|mein|dein|sein|ihr|unser)e?)';
/** There, more may stand around the article: "fragte nun die alte Frau". */
const BEFORE_NOUN = /(?<=^\p{Ll}+ )(?:der|die|das) $/u;
const germanRole = (article: string) =>
  String.raw`(?:(?:nun|dann|da|jetzt|darauf|wieder|endlich|schließlich|plötzlich|leise|ihm|ihr|ihnen|mir|uns) )?${article} (?:\p{Ll}{2,}e )?`;
/** "Disse a Maria" may also speak to her. */
const MAY_ADDRESS = / a \*$/;
/** As in "dijo la mujer". A word that isn't the last may belong to what follows: "dijo la anciana señora". */
const ROLE = String.raw`((?!(?:que|todos|todas|alguém|ninguém)${WORD_ENDS})\p{Ll}[\p{Ll}\p{M}-]{2,})(?=\s*(?:[^\p{L}\p{M}\s]|$)| (?:\p{Ll}{1,2}|con|com|avec|met|\p{Ll}+(?:mente|ment|ndo))(?![\p{L}\p{M}]))`;

/** As "мужчина" and "пані", but not "его" and "йому", which stand in the lists of women and men, too. */
const CALLS_SOMEBODY = /^(?!.*(?:го|му|go|mu)$)\p{Ll}{4,}$/u;

/**
 * "Спросил волк", "ответила бабушка": where the verb tells a woman from a man, the noun behind it has the same ending. Other
 * words that end so tell how somebody speaks, as in "сказал шёпотом" and "сказал улыбаясь". Nouns with another ending, as in
 * "сказал папа", have to be known: "спросил брата" names nobody who speaks.
 */
function agreeing({ women, men }: KnownPeople): string {
  const [hers, his] = [women, men].map((nouns) => anyOf(nouns.filter((noun) => CALLS_SOMEBODY.test(noun))) + WORD_ENDS);
  const likeHer = String.raw`(?!\p{Ll}+ясь)\p{Ll}+(?:[аяa]|ать|очь)${NOBODY_NAMED}`;
  const likeHim = String.raw`(?!\p{Ll}+(?:[оеёыи]м|[eyi]m|[ая]сь)${WORD_ENDS})\p{Ll}{2,}[бвгджзйклмнпрстфхцчшщьbcćdfghjklłmnńprsśtwzźż]${NOBODY_NAMED}`;
  return `(?:(?<=(?:ла|лась|лася|ła|ła się)) (${hers}|${likeHer})|(?<=(?:[лвł]|[лв]ся|ł się)) (${his}|${likeHim}))`;
}

const PLACING = '(?:An|Auf|Aus|Bei|Hinter|In|Mit|Nach|Neben|Über|Unter|Von|Vor|Am|Beim|Im|Vom)';
/** In German, which has capitals for all nouns: "An der Tür sagte die Mutter". */
const NOT_PLACE = String.raw`(?<!(?:^|[^\p{L}])${PLACING} (?:\p{Ll}+ ){0,2})`;

const ARTICLE = String.raw`(?:(?:[EeIi]l|[Ll][aeo]s?|[Gg]li|[AaOo]s?|I|[Dd]e|[Hh]et|[Uu](?:n[aeo]?|ma?)|[Ee]en) |[Ll]['’])`;
/**
 * A sentence begins with words that are no names: "Le chien observa la porte", "Im selben Moment rief Anna". But An is a
 * name in Vietnam, and in German "Die Mutter" is "Mutter".
 */
const BEFORE_NAME = String.raw`(?:(?:Der|Die|Das|(?:Ein|Mein|Dein|Sein|Ihr|Unser)e?) )?(?!${ARTICLE}\p{Ll}|(?!An )(?:${PLACING}|Und|Aber|Doch) )`;
/** Whoever a sentence is about, as it begins. */
export const SUBJECT_NAME = `${BEFORE_NAME}(${NAMES})`;
/** Of the words that tell what somebody is like, these stand before the noun. */
const QUALITY =
  '(?:(?:vie(?:il|ille|ux|j[oa])|vecchi[oa]|velh[oa]|oude|jeune|joven|jovem|giovane|jonge|petite?|pequeñ[oa]|pequen[oa]|piccol[oa]|kleine|grande?|grote|pauvre|pobre|pover[oa]|arme) )?';
/** What comes now is no object of the words before it. */
const SUBJECT_STARTS = String.raw`(?:^|[.!?…,»”]|(?<!\p{L})(?:y|e|et|en|pero|mais|ma|mas|maar)\s)\s*`;
const POSSESSIVE = '(?:[Ss]u|[Mm]i|[SsMm]a|[SsMm]on|[Zz]ijn|[Mm]ijn|[Hh]aar) ';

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

/** Nothing fits a list without words. */
const anyOf = (patterns: readonly string[]) =>
  patterns.length > 0 ? `(?:${patterns.toSorted((one, other) => other.length - one.length).join('|')})` : '(?!)';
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

/** Whoever is called by what they are, at the start of a sentence. */
const rolesBefore = (openers: string, withRole: readonly string[], verb: string) => [
  // "La mujer dijo:", "Alors le vieux roi répondit :"
  String.raw`(?<=${SUBJECT_STARTS}(?:${openers} )?)(?:${ARTICLE}|${POSSESSIVE})${QUALITY}(\p{Ll}{3,}) ${SMALL_WORD}${verb}${WORD_ENDS}`,
  // "Toen zei de vrouw:"
  `(?<=${SUBJECT_STARTS})(?:${openers} )?${anyOf(withRole)}${QUALITY}${ROLE}`,
];

/** What people are called: "mother", "captain". */
export interface KnownPeople {
  women: readonly string[];
  men: readonly string[];
}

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
