import { readAroundPhones } from '../phones.ts';

const rowsOf = (rows: string) => new Map(rows.split(' | ').map((row) => row.split(' ') as [string, string]));

const FIRST = rowsOf(
  'က k | ခ k_h | ဂ g | ဃ g | င N | စ s | ဆ s | ဇ z | ဈ z | ည n^ | ဉ n^ | ဋ t | ဌ t_h | ဍ d | ဎ d | ဏ n | တ t | ထ t_h | ' +
    'ဒ d | ဓ d | န n | ပ p | ဖ p_h | ဗ b | ဘ b | မ m | ယ j | ရ j | လ l | ဝ w | သ T | ဟ h | ဠ l | အ ?',
);
/** Before a y these become sounds of their own. */
const SOFTENED: Readonly<Record<string, string>> = { k: 'tS;', k_h: 'tS;h', g: 'dZ;', N: 'n^' };
const VOICED: Readonly<Record<string, string>> = {
  k: 'g',
  k_h: 'g',
  t: 'd',
  t_h: 'd',
  p: 'b',
  s: 'z',
  T: 'D',
  'tS;': 'dZ;',
};

/** What follows the first consonants: vowel signs and the last consonant, with the sound. */
const STOPPED = rowsOf('က E | ောက aw | ိုက aj | စ i | တ a | ပ a | ိတ ej | ိပ ej | ုတ ow | ုပ ow | ွတ u | ွပ u');
const NASAL = rowsOf(
  'င i | ောင aw | ိုင aj | ဉ i | န a | မ a | ံ a | ိန ej | ိမ ej | ိံ ej | ုန ow | ုမ ow | ုံ ow | ွန u | ွမ u | ွံ u',
);
/** With the tone that a vowel has unless a sign gives it another. */
const [LOW, HIGH, CREAKY] = ['2', '4', '5'];
const OPEN = new Map<string, readonly [sound: string, tone: string]>([
  ['', ['a', CREAKY]],
  ['ာ', ['a:', LOW]],
  ['ိ', ['i', CREAKY]],
  ['ီ', ['i:', LOW]],
  ['ု', ['u', CREAKY]],
  ['ူ', ['u:', LOW]],
  ['ေ', ['e:', LOW]],
  ['ဲ', ['E:', HIGH]],
  ['ယ', ['E:', LOW]],
  ['ည', ['i:', LOW]],
  ['ော', ['O:', HIGH]],
  ['ော်', ['O:', LOW]],
  ['ို', ['o:', LOW]],
]);

const SYLLABLE = /([က-အ])([ျြွှ]*)([ေိီုူဲာံ]*်?)(?:([က-အ])(့?)်(?:[က-အ]်)*)?([့း]*)/g;
/** Letters and signs that follow each other. */
const RUN = /[က-္်-ှ]+/g;
/** They belong to the word before them, and soften with it. */
const ENDINGS = new Set(['တယ်', 'သည်', 'ပာ', 'ကို', 'တဲ့', 'တာ', 'တော့']);

/** Other ways of writing the same. */
const FORMS: readonly (readonly [written: RegExp, usual: string])[] = [
  [/ါ/g, 'ာ'],
  [/ဿ/g, 'သ်သ'],
  [/င်္/g, 'င်'],
  [/္/g, '်'],
  [/ဣ/g, 'အိ'],
  [/ဤ/g, 'အီ'],
  [/ဥ(?!်)/g, 'အု'],
  [/ဦ/g, 'အူ'],
  [/ဧ/g, 'အေ'],
  [/ဩ/g, 'အော'],
  [/ဪ/g, 'အော်'],
  [/၏/g, 'အိ'],
  [/၍/g, 'ရွေ့'],
  [/၌/g, 'နှိုက်'],
];

function firstOf(letter: string, between: string, isSoft: boolean) {
  const plain = FIRST.get(letter) ?? '';
  const hasBreath = between.includes('ှ');
  if (hasBreath && /[ယရ]/.test(letter)) return 'S';
  const hasGlide = /[ျြ]/.test(between);
  const softened = hasGlide ? (SOFTENED[plain] ?? `${plain}j`) : plain;
  const first = isSoft ? (VOICED[softened] ?? softened) : softened;
  return (hasBreath ? 'h' : '') + first;
}

function restOf(rest: string, vowel: string, marks: string, isRound: boolean) {
  const tone = marks.includes('း') ? HIGH : marks.includes('့') ? CREAKY : undefined;
  const round = isRound ? `ွ${rest}` : '';
  const glide = isRound && !STOPPED.has(round) && !NASAL.has(round) ? 'w' : '';
  const stopped = STOPPED.get(round) ?? STOPPED.get(rest);
  if (stopped) return `${glide}${stopped}?${HIGH}`;
  const nasal = NASAL.get(round) ?? NASAL.get(rest);
  if (nasal) return `${glide}${nasal}N${tone ?? LOW}`;
  const [sound, own] = OPEN.get(rest) ?? OPEN.get(vowel) ?? OPEN.get('')!;
  return glide + (tone === CREAKY ? sound.replace(':', '') : sound) + (tone ?? own);
}

/** Words follow each other without blanks, so that only the syllables tell where something ends. */
function soundsOf(run: string) {
  let before = '';
  const syllables = Array.from(run.matchAll(SYLLABLE), (found) => {
    const [whole, letter = '', between = '', vowel = '', last = '', early = '', marks = ''] = found;
    const isSoft = ENDINGS.has(whole) && before !== '' && !before.includes('?', before.length - 2);
    const isWeak = whole === letter && found.index + 1 < run.length;
    const rest = isWeak ? '@3' : restOf(vowel + last, vowel, early + marks, between.includes('ွ'));
    before = firstOf(letter, between, isSoft) + rest;
    // A weak syllable leans on the next one.
    return isWeak ? before : `${before} `;
  });
  return syllables
    .join('')
    .split(' ')
    .filter(Boolean)
    .map((sounds) => ` [[${sounds}]] `)
    .join('');
}

const DIGITS = ['သုည', 'တစ်', 'နှစ်', 'သုံး', 'လေး', 'ငါး', 'ခြောက်', 'ခုနစ်', 'ရှစ်', 'ကိုး'];
const UNITS = ['', 'ဆယ်', 'ရာ', 'ထောင်', 'သောင်း', 'သိန်း', 'သန်း'];

function inWords(digits: string) {
  const said = Array.from(digits, (digit) => DIGITS[Number(digit)]!);
  // Nobody counts with a zero in front: that is a telephone number or a code.
  if (digits.length > UNITS.length || digits.startsWith('0')) return ` ${said.join(' ')} `;
  return ` ${said.map((word, at) => (digits[at] === '0' ? '' : word + UNITS[digits.length - 1 - at]!)).join(' ')} `;
}

function inSounds(text: string) {
  const figures = text
    .normalize('NFC')
    .replaceAll(/[၀-၉]/g, (digit) => String(digit.charCodeAt(0) - 0x1040))
    .replaceAll(/(?<=\d),(?=\d{3})/g, '')
    .replaceAll(/\d+/g, inWords);
  const usual = FORMS.reduce((rest, [written, form]) => rest.replaceAll(written, form), figures);
  return usual.replaceAll('၊', ', ').replaceAll('။', '. ').replaceAll(RUN, soundsOf);
}

/** A Burmese text by its sounds, in the spelling of those that the synthesizer has for Thai. */
export const readBurmese = (text: string): string => readAroundPhones(text, inSounds);
