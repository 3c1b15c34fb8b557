/*
 * Reads a free description of a voice into fixed details such as age, gender and pitch. The text
 * is put into English, loses its denied phrases, and is then walked word by word against a flat
 * list of known phrases, the longest fit winning at each place. An age in figures is read before
 * that walk and outranks words about age. Words that were used, and those that meant nothing, are
 * returned beside the details so that a caller can tell them apart.
 */
import { wordsIn } from '#shared/utils/listed-words.ts';
import { CHINESE_DIALECT_IDS, mergeDescribedAttrs, type VdStates } from '#shared/utils/voice-attributes.ts';
import { phrase } from '../texts.ts';
import { englishFrom } from '../understood.ts';
import { DENYING, WORD, withoutDenied } from './denied.ts';

/** What people write for each detail of a voice. */
const WORDS: Partial<Record<keyof VdStates, Record<string, string>>> = {
  Age: {
    child: phrase('child, childlike, kid, toddler, girl, boy, little girl, little boy'),
    teenager: phrase('teenager, teenage, teen, adolescent, schoolgirl, schoolboy'),
    'young adult': phrase('young adult, young, youthful, young woman, young man, student'),
    'middle-aged': phrase('middle-aged, middle aged, mature, grown-up'),
    elderly: phrase('elderly, old, older, aged, ancient, senior, grandmother, grandma, granny, grandfather, grandpa'),
  },
  Gender: {
    female: phrase(
      'female, feminine, woman, woman’s, lady, girl, little girl, she, her, mother, mum, mom, grandmother, grandma, granny, aunt, queen, witch, actress, schoolgirl, young woman',
    ),
    male: phrase(
      'male, masculine, man, man’s, gentleman, guy, boy, little boy, he, his, father, dad, grandfather, grandpa, uncle, king, wizard, actor, schoolboy, young man',
    ),
  },
  Pitch: {
    'very low pitch': phrase('very low pitch, very low, very deep, extremely deep, booming, bass'),
    'low pitch': phrase('low pitch, low, low-pitched, deep, baritone'),
    'moderate pitch': phrase('moderate pitch, moderate, medium pitch, medium, normal pitch'),
    'high pitch': phrase('high pitch, high, high-pitched, bright, light, soprano'),
    'very high pitch': phrase('very high pitch, very high, squeaky, shrill, piping'),
  },
  Style: { whisper: phrase('whisper, whispers, whispering, whispered, hushed') },
  EnglishAccent: {
    'american accent': phrase('american accent, american'),
    'british accent': phrase('british accent, british, english accent'),
    'australian accent': phrase('australian accent, australian, aussie'),
    'canadian accent': phrase('canadian accent, canadian'),
    'indian accent': phrase('indian accent, indian'),
    'chinese accent': phrase('chinese accent'),
    'korean accent': phrase('korean accent, korean'),
    'japanese accent': phrase('japanese accent, japanese'),
    'portuguese accent': phrase('portuguese accent, portuguese, brazilian'),
    'russian accent': phrase('russian accent, russian'),
  },
};

/**
 * Pairs of a value and its wordings, the same shape as the entries in WORDS, so a dialect is found
 * by its token or by its id.
 */
const DIALECTS = Object.entries(CHINESE_DIALECT_IDS).map(([token, id]) => [token, `${token}, ${id}`] as const);

/** All that is understood in the language of whoever writes. */
const LISTS = [
  ...Object.values(WORDS).flatMap((values) => Object.values(values)),
  ...DENYING,
  phrase('years old, year-old'),
  phrase('a, the, of, with, very, rather, voice, person, speaks, sounds, accent, pitch'),
];
const inEnglish = englishFrom(LISTS);

/** Words that hold a sentence together and describe nothing. */
const FILLERS = new Set(
  'a an and as at but for from in is it its like not of on or quite rather slightly somewhat sounds speaking speaks that the there to very voice voiced who whose with accent pitch tone adult person or'.split(
    ' ',
  ),
);

/**
 * A wording listed under two values, as "girl" is under child and female, gets an entry for each.
 * The longest phrases come first, and phrasesAt relies on that order.
 */
const PHRASES = Object.entries({ ...WORDS, ChineseDialect: Object.fromEntries(DIALECTS) })
  .flatMap(([category, values]) =>
    Object.entries(values).flatMap(([value, phrases]) =>
      wordsIn(phrases).map((words) => ({ category, value, words: words.split(' ') })),
    ),
  )
  .toSorted((a, b) => b.words.length - a.words.length);

/** The phrases that start at a word. One may tell two things, as "grandmother" does; a longer one leaves nothing to its parts. */
function phrasesAt(words: readonly string[], at: number) {
  // Beyond the last word the lookup gives undefined, so a phrase that the text breaks off doesn't
  // fit.
  const fits = PHRASES.filter((phrase) => phrase.words.every((word, i) => words[at + i] === word));
  const length = fits[0]?.words.length ?? 0;
  return { length, fits: fits.filter((fit) => fit.words.length === length) };
}

/** Finds the details of a voice in a free description; says which of its words it used, and which mean nothing to it. */
export async function readDescription(text: string) {
  const { english, asWritten } = await inEnglish(text);
  // Phrases are compared by exact equality, and the lists write the curly apostrophe, as in
  // "woman’s"; a straight one would never fit.
  const plain = english.normalize('NFC').toLowerCase().replaceAll("'", '’');
  const { kept, denied } = withoutDenied(plain, (all, at) => phrasesAt(all, at).length);
  // Punctuation goes only now, because withoutDenied needs it to see where a clause ends.
  const description = (kept.match(WORD) ?? []).join(' ');
  const ages = /\b(\d{1,3})(?:[\s-]*(?:years?|yrs?)[\s-]*old)/i.exec(description)?.[1];
  // Nobody is elderly for being "eight years old".
  const words = (ages ? description : description.replaceAll(/-?\b(?:years?|yrs?)[ -]old\b/g, '')).match(WORD) ?? [];
  const used = new Set<number>();
  const found: Record<string, string> = {};
  // Set before the walk, whose ??= keeps what is there: in "8 years old" the word "old" alone
  // would otherwise make the voice elderly.
  if (ages) found['Age'] = ageOf(Number(ages));
  for (let at = 0; at < words.length; at++) {
    const { length, fits } = phrasesAt(words, at);
    // The first mention wins in each category: "deep and shrill" gives a low pitch, and "shrill"
    // still counts as used.
    for (const { category, value } of fits) found[category] ??= value;
    for (let i = 0; i < length; i++) used.add(at + i);
    // The loop itself adds the last step. After "very low pitch" at 0 it goes on at 3, so "low"
    // isn't read again by itself.
    at += Math.max(0, length - 1);
  }
  // Covers both "8 years old" and "8-year-old", so that an age already understood isn't reported
  // as unmatched.
  const isAge = (word: string) => ages !== undefined && /^(\d+\S*|years?|old)$/.test(word);
  const rest = words.filter((word, at) => !used.has(at) && !FILLERS.has(word) && !isAge(word));
  return {
    attrs: mergeDescribedAttrs(found),
    matched: words.filter((_, at) => used.has(at)),
    unmatched: [...new Set([...rest, ...denied].map(asWritten))],
  };
}

/**
 * Each bound belongs to the next group: 12 is a child, 13 a teenager, 60 middle-aged and 61
 * elderly.
 */
const ageOf = (years: number) =>
  years < 13 ? 'child' : years < 20 ? 'teenager' : years < 36 ? 'young adult' : years < 61 ? 'middle-aged' : 'elderly';
