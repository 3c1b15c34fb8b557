import { englishSounds } from './english-sounds.ts';
import type { Lexicon } from '../flite.ts';

/** What English voices read otherwise, or not at all. */
const SIGNS: readonly (readonly [RegExp, string])[] = [
  [/[‘’‛]/g, "'"],
  [/[“”„«»]/g, '"'],
  [/\s*[–—―]\s*/g, ', '],
  [/…/g, '...'],
  [/⁄/g, '/'],
  [/ß/g, 'ss'],
  [/[æÆ]/g, 'ae'],
  [/[œŒ]/g, 'oe'],
  [/[øØ]/g, 'o'],
  [/[łŁ]/g, 'l'],
  [/[\u0300-\u036f]/g, ''],
  // More signs in a row than it has room for.
  [/([^a-z\d\s]{4})[^a-z\d\s]+/gi, '$1'],
];
/** What people murmur has no vowel, and would be spelt letter by letter. */
const MURMURS: Readonly<Record<string, string>> = {
  mm: 'm ah1 m',
  hm: 'hh ah1 m',
  hmm: 'hh ah1 m',
  hnn: 'hh ah1 n',
  shh: 'sh',
  psst: 'p s t',
};
const MURMUR = new RegExp(`\\b(?:${Object.keys(MURMURS).join('|')})\\b`, 'gi');
const BLANK_LINES = /\n[^\S\n]*\n\s*/g;
const PHONES = /\[\[(.*?)\]\]/g;
const CONSONANTS = 'bdfgklmnprstvz';

/** What an English voice is to read, and how it says the words that it can't know. */
interface EnglishText {
  text: string;
  lexicon: Lexicon;
}

/** A text as English voices read it; nothing if it holds nothing for them. */
export function readyForEnglish(written: string): EnglishText | undefined {
  const lexicon: Record<string, string> = {};
  /** A name that can be said, or it would be spelt, and that no word has. */
  const teach = (sounds: string) => {
    const at = Object.keys(lexicon).length;
    const name = `vuzo${CONSONANTS[Math.floor(at / CONSONANTS.length)]}o${CONSONANTS[at % CONSONANTS.length]}a`;
    lexicon[name] = sounds;
    return name;
  };
  const taught = written
    .replaceAll(MURMUR, (murmur) => teach(MURMURS[murmur.toLowerCase()]!))
    .replaceAll(PHONES, (_, spelling: string) => teach(englishSounds(spelling)));
  const text = SIGNS.reduce((rest, [sign, said]) => rest.replaceAll(sign, said), taught.normalize('NFKD'))
    // It knows no other letters.
    .replaceAll(/[^\x20-\x7e\n]/g, ' ');
  if (!/[a-z\d]/i.test(text)) return undefined;
  // It pauses at a blank line as at any full stop, unless a paragraph of silence lies between.
  return { text: text.trim().replaceAll(BLANK_LINES, () => `\n\n${teach('pau')}\n\n`), lexicon };
}
