import { decodeUnicode } from './decode-text.ts';
import { IBM850, OLDER_WRITINGS, type OlderWriting } from './older-encodings.ts';

/** How strange a character is where a text is read in one encoding: a logarithm of how rarely it would stand there. */
const ENGLISH = 3;
const QUOTE = 1.5;
const MARK = 4;
const RARE_SYLLABLE = 8.5;
const FOREIGN = 11;
const BROKEN = 16;
/** A capital letter within a word, or letters of two scripts in one. */
const MISPLACED = 4;
/** On average. Where even the best encoding is stranger, the file holds no text, or one that nobody here can read. */
const STRANGEST = 7.5;

/** Where two fit nearly as well, the person's own language decides, then the most usual encoding. */
const OWN_LEAD = 4;
const USUAL_LEAD = 3;
const USUAL = 'windows-1252';

/** In English, all that isn't an English letter is among these. */
const QUOTES = /[“”‘’–—…]/;
const MARKS = /[„‚«»‹›\u00A0·•°§©®™€£½、。「」『』，．？！：；（）・〜～\u3000]/u;
/** They are too many to list, and stand without blanks beside letters of other scripts. */
const SYLLABLE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u;
const CONTROL = /(?![\t\n\f\r])[\p{Cc}\uFFFD]/u;

// Asked for it whole, some Node.js versions take Windows-1252 for Latin-1. Vietnamese has its accents apart.
const decode = (bytes: Uint8Array, encoding: string) =>
  encoding === 'ibm850'
    ? Array.from(bytes, (byte) => IBM850[byte - 0x80] ?? String.fromCharCode(byte)).join('')
    : new TextDecoder(encoding).decode(bytes, { stream: true }).normalize();

const SAMPLE = 12_000;

/** The first lines with more than English letters. No encoding has a line feed within a character. */
function tellingLines(bytes: Uint8Array): Uint8Array {
  const sample = new Uint8Array(SAMPLE);
  let size = 0;
  for (let from = 0; from < bytes.length && size < SAMPLE;) {
    const end = bytes.indexOf(0x0a, from) + 1 || bytes.length;
    const line = bytes.subarray(from, Math.min(end, from + SAMPLE - size));
    if (line.some((byte) => byte > 0x7f)) {
      sample.set(line, size);
      size += line.length;
    }
    from = end;
  }
  return sample.subarray(0, size);
}

/** How strange a text is in a language: as a whole, and on average of what isn't English. */
function strangenessOf(text: string, { letters }: OlderWriting): { whole: number; average: number } {
  const places = new Map(Array.from(letters, (letter, place) => [letter, place + 2]));
  const all = [...places.values()].reduce((sum, place) => sum + 1 / place, 0);
  const hasSyllables = SYLLABLE.test(letters);
  const isLatin = /^\p{Script=Latin}/u.test(letters);
  const ofLetter = (letter: string, place: number, before: string) => {
    const isMisplaced =
      !hasSyllables &&
      ((letter !== letter.toLowerCase() && /\p{Ll}/u.test(before)) || (!isLatin && /[a-z]/i.test(before)));
    return Math.log(place * all) + (isMisplaced ? MISPLACED : 0);
  };
  const ofOther = (character: string) => {
    if (CONTROL.test(character)) return BROKEN;
    if (QUOTES.test(character)) return QUOTE;
    if (MARKS.test(character)) return MARK;
    return hasSyllables && SYLLABLE.test(character) ? RARE_SYLLABLE : FOREIGN;
  };
  let [english, others, strangeness, before] = [0, 0, 0, ''];
  for (const character of text) {
    if (character <= '~') english++;
    else {
      const place = places.get(character.toLowerCase());
      strangeness += place ? ofLetter(character, place, before) : ofOther(character);
      others++;
    }
    before = character;
  }
  return { whole: strangeness + english * ENGLISH, average: strangeness / others };
}

/** In the encoding that makes most sense; `undefined` if none does. */
function decodeOlder(bytes: Uint8Array, ownLanguage: string): string | undefined {
  const sample = tellingLines(bytes);
  const fits = OLDER_WRITINGS.flatMap((writing) =>
    writing.encodings.map((encoding, place) => {
      const { whole, average } = strangenessOf(decode(sample, encoding), writing);
      const isOwn = writing.language === ownLanguage && place === 0;
      const lead = (isOwn ? OWN_LEAD : 0) + (encoding === USUAL ? USUAL_LEAD : 0);
      return { encoding, average, whole: whole - lead };
    }),
  );
  const best = fits.reduce((one, other) => (other.whole < one.whole ? other : one));
  return best.average < STRANGEST ? decode(bytes, best.encoding) : undefined;
}

const count = (text: string, kind: RegExp) => text.match(kind)?.length ?? 0;

/** A file may have been cut off within a letter, or hold a line from elsewhere. */
function mostlyUtf8(bytes: Uint8Array): string | undefined {
  const text = new TextDecoder().decode(bytes);
  return count(text, /\uFFFD/g) * 50 < count(text, /[^\0-~]/g) ? text : undefined;
}

/** A file of sound or pictures has a control character in every few. */
const isText = (text: string) =>
  count(text.slice(0, SAMPLE), new RegExp(CONTROL, 'gu')) * 100 <= Math.min(text.length, SAMPLE);

/**
 * The text of a file as it was meant; `undefined` when it can't be told. `ownLanguage`: the one that the person reads
 * the page in.
 */
export function readTextBytes(bytes: Uint8Array, ownLanguage: string): string | undefined {
  const text = decodeUnicode(bytes) ?? mostlyUtf8(bytes) ?? decodeOlder(bytes, ownLanguage);
  return text !== undefined && isText(text) ? text : undefined;
}
