import { cutAt } from '#shared/utils/manuscript/tokens.ts';
import { eachDigit, inNumerals, joinNumbers } from './japanese-numbers.ts';
import { japaneseWords, type Word } from './japanese-words.ts';
import { PHONES } from '../phones.ts';
import { TELEPHONE } from './telephone-number.ts';

/** Other forms of letters in people's names. */
const FORMS: Readonly<Record<string, string>> = { 髙: '高', 﨑: '崎', 𠮷: '吉', 邉: '辺', 邊: '辺', 濵: '浜' };
const FORM = new RegExp(Object.keys(FORMS).join('|'), 'gu');
const PARTICLE = '助詞';
const SIGN = '記号';
const CLOSING = /[\p{Pe}\p{Pf}]$/u;
/** What the dictionary has first is heard less often. */
const USUAL: ReadonlyMap<string, string> = new Map([
  ['日本', 'ニホン'],
  ['日本人', 'ニホンジン'],
  ['他', 'ホカ'],
]);
/** They belong to the word before them. */
const TRAILING = new Set([PARTICLE, '助動詞', '接尾', '非自立', SIGN]);

const isWord = (word: Word | undefined) =>
  word !== undefined && !word.kinds.includes(SIGN) && /[\p{L}\p{N}]/u.test(word.written);

/** The dictionary cuts foreign words that it doesn't know. */
const isForeign = (word: Word | undefined) => /^[ァ-ヶー]+$/.test(word?.written ?? '');

function soundOf(word: Word, before: Word | undefined, next: Word | undefined) {
  const { written, kinds } = word;
  const [kind] = kinds;
  if (kind === SIGN) return written;
  const sound = USUAL.get(written) ?? word.sound;
  // A name in kana that the dictionary doesn't know. It is spelt with u where a long o is spoken.
  if (!sound) return written.replaceAll(/([オコソトノホモヨロゴゾドボポョ])ウ/g, '$1ー');
  // Somebody laughs, or a word begins so: no particle stands there.
  const stands = isWord(before) ? before?.written !== written : CLOSING.test(before?.written ?? '');
  if (kind === PARTICLE && /^[はへ]$/.test(written) && !stands) return written;
  // Without an object somebody goes; only with one they do something.
  if (written === '行っ' && before?.written !== 'を') return 'イッ';
  if (written === '何' && /^[だでなの]/.test(next?.written ?? '')) return 'ナン';
  // The will to do something: its vowel is one with that of the verb.
  if (written === 'う' && kind === '助動詞') return 'ー';
  return kind === '名詞' ? sound.replaceAll(/([エケセテネヘメレゲゼデベペェ])イ/g, '$1ー') : sound;
}

/** A Japanese text as it is spoken, in kana and with blanks between its phrases: the synthesizer reads nothing else. */
export async function readJapanese(text: string): Promise<string> {
  let read = '';
  let taught: string | undefined;
  for (const [before, phones] of cutAt(text, PHONES)) {
    read += (await inKana(before, taught)) + (phones?.[0] ?? '');
    taught = phones?.[0];
  }
  return read;
}

async function inKana(text: string, taught = '') {
  const usual = text
    .normalize('NFKC')
    .replaceAll(FORM, (form) => FORMS[form]!)
    .replaceAll('%', '％')
    .replaceAll(TELEPHONE, (number) => number.split('-').map(eachDigit).join('の'));
  const words = joinNumbers(await japaneseWords(inNumerals(usual)));
  return words
    .map((word, at) => {
      const before = words[at - 1];
      const isJoined =
        before?.kinds[0] === '接頭詞' ||
        (isForeign(before) && isForeign(word)) ||
        word.kinds.some((kind) => TRAILING.has(kind));
      const begins = isWord(before) && isWord(word) && !isJoined;
      return (begins ? ' ' : '') + soundOf(word, before ?? { written: taught, kinds: [SIGN] }, words[at + 1]);
    })
    .join('');
}
