import { decodeTextBytes } from './decode-text.ts';

/** How the letters of a language are written in files that don't say so, and how large a part of all letters they are. */
const OLDER_ENCODINGS: readonly [encoding: string, letters: RegExp, share: number][] = [
  ['shift_jis', /[\u3041-\u30ff]/g, 0.2],
  ['euc-jp', /[\u3041-\u30ff]/g, 0.2],
  ['windows-1251', /[а-яёії]/g, 0.6],
  ['euc-kr', /\p{Script=Hangul}/gu, 0.8],
  ['gb18030', /\p{Script=Han}/gu, 0.8],
  ['big5', /\p{Script=Han}/gu, 0.8],
  ['windows-1250', /[a-zà-ž]/g, 0.6],
];

const SAMPLE = 20_000;
const CONTROL = /(?![\t\n\f\r])\p{Cc}/u;

const count = (text: string, letters: RegExp) => text.match(letters)?.length ?? 0;

/** Whether a text makes sense. Bytes read in a wrong encoding give control characters, or accents on most letters. */
function isSound(text: string): boolean {
  const sample = text.slice(0, SAMPLE);
  return !CONTROL.test(sample) && count(sample, /(?=\p{L})[\u00aa-\u024f]/gu) <= count(sample, /\p{L}/gu) / 2;
}

/** The text of a file as it was meant; `undefined` when it can't be told. */
export function readTextBytes(bytes: Uint8Array): string | undefined {
  const text = decodeTextBytes(bytes);
  if (isSound(text)) return text;
  for (const [encoding, letters, share] of OLDER_ENCODINGS) {
    try {
      const other = new TextDecoder(encoding, { fatal: true }).decode(bytes);
      const sample = other.slice(0, SAMPLE);
      if (!CONTROL.test(sample) && count(sample, letters) >= count(sample, /\p{L}/gu) * share) return other;
    } catch {
      // It isn't this one.
    }
  }
  return undefined;
}
