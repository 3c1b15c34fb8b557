/**
 * Sounds as the synthesizer spells them: in English, and in the others where those differ. Where a language lacks one, the
 * nearest stands in for it.
 */
const SOUNDS: Readonly<Record<string, readonly [english: string, others?: string]>> = {
  ɑː: ['A:'],
  ɑ: ['A:', 'a'],
  aː: ['A:', 'a:'],
  a: ['a'],
  æ: ['a'],
  ɐ: ['V', 'a'],
  ʌ: ['V', 'a'],
  ɒ: ['0', 'O'],
  ɔː: ['O:'],
  ɔ: ['O:', 'O'],
  oː: ['oU', 'o:'],
  o: ['oU', 'o'],
  ʊ: ['U', 'u'],
  uː: ['u:'],
  u: ['u:', 'u'],
  ɪ: ['I', 'i'],
  iː: ['i:'],
  i: ['i:', 'i'],
  eː: ['eI', 'e:'],
  e: ['E', 'e'],
  ɛː: ['E:'],
  ɛ: ['E'],
  ə: ['@'],
  ɚ: ['3', '@'],
  ɝ: ['3:', 'E'],
  ɜː: ['3:', 'E'],
  ɜ: ['3:', 'E'],
  yː: ['u:', 'y:'],
  y: ['u:', 'y'],
  ʏ: ['U', 'y'],
  øː: ['3:', 'Y:'],
  ø: ['3:', 'Y:'],
  œ: ['3:', 'W'],
  eɪ: ['eI'],
  aɪ: ['aI'],
  ɔɪ: ['OI'],
  aʊ: ['aU'],
  oʊ: ['oU'],
  əʊ: ['oU'],
  p: ['p'],
  b: ['b'],
  t: ['t'],
  d: ['d'],
  k: ['k'],
  g: ['g'],
  ɡ: ['g'],
  f: ['f'],
  v: ['v'],
  θ: ['T'],
  ð: ['D'],
  s: ['s'],
  z: ['z'],
  ʃ: ['S'],
  ʒ: ['Z'],
  tʃ: ['tS'],
  dʒ: ['dZ'],
  ts: ['ts'],
  x: ['x'],
  χ: ['x'],
  ç: ['C'],
  h: ['h'],
  m: ['m'],
  n: ['n'],
  ŋ: ['N'],
  ɲ: ['n^'],
  l: ['l'],
  ɫ: ['l'],
  ʎ: ['l^'],
  r: ['r'],
  ɹ: ['r'],
  ʁ: ['r'],
  ɾ: ['*'],
  j: ['j'],
  w: ['w'],
  β: ['B'],
  ɣ: ['Q'],
};
const LONGEST = 2;
const VOWEL = /^[aeiouyɑæɐʌɒɔʊɪɛəɚɝɜʏøœ]/;
const STRESS: Record<string, string> = { ˈ: "'", "'": "'", ˌ: ',' };
/** Bows that join two letters, and marks of a finer hearing than the synthesizer's. */
const MARKS = /[\u0300-\u036f]/gu;

/** A transcription in the International Phonetic Alphabet; what is no sound in it is left out. */
export function spellPhones(transcription: string, english: boolean): string {
  const signs = Array.from(transcription.normalize('NFD').replaceAll('c\u0327', 'ç').replaceAll(MARKS, ''));
  let spelt = '';
  // It comes before the vowel here, and before the whole syllable there.
  let stress = '';
  for (let at = 0; at < signs.length;) {
    stress = STRESS[signs[at]!] ?? stress;
    const lengths = Array.from({ length: LONGEST }, (_, i) => LONGEST - i);
    const length = lengths.find((count) => SOUNDS[signs.slice(at, at + count).join('')]) ?? 0;
    if (length === 0) {
      at++;
      continue;
    }
    const sound = signs.slice(at, at + length).join('');
    const [own, others = own] = SOUNDS[sound]!;
    if (VOWEL.test(sound)) {
      spelt += stress;
      stress = '';
    }
    spelt += english ? own : others;
    at += length;
  }
  return spelt;
}

/** The sounds of the dictionary from Pittsburgh, which knows those of American English. */
const ARPABET: Readonly<Record<string, string>> = {
  AA: 'ɑː',
  AE: 'æ',
  AH: 'ʌ',
  AO: 'ɔː',
  AW: 'aʊ',
  AY: 'aɪ',
  B: 'b',
  CH: 'tʃ',
  D: 'd',
  DH: 'ð',
  EH: 'ɛ',
  ER: 'ɝ',
  EY: 'eɪ',
  F: 'f',
  G: 'g',
  HH: 'h',
  IH: 'ɪ',
  IY: 'iː',
  JH: 'dʒ',
  K: 'k',
  L: 'l',
  M: 'm',
  N: 'n',
  NG: 'ŋ',
  OW: 'oʊ',
  OY: 'ɔɪ',
  P: 'p',
  R: 'r',
  S: 's',
  SH: 'ʃ',
  T: 't',
  TH: 'θ',
  UH: 'ʊ',
  UW: 'uː',
  V: 'v',
  W: 'w',
  Y: 'j',
  Z: 'z',
  ZH: 'ʒ',
};
const ARPABET_STRESS: Record<string, string> = { '1': 'ˈ', '2': 'ˌ' };

/** Phones such as "R EH1 N" in the International Phonetic Alphabet. */
export const fromArpabet = (phones: string): string =>
  phones
    .toUpperCase()
    .split(/\s+/)
    .map((phone) => {
      const [, name = '', stress = ''] = /^([A-Z]+)([012]?)$/.exec(phone) ?? [];
      // Without a stress it is the weak vowel.
      const sound = name === 'AH' && stress === '0' ? 'ə' : (ARPABET[name] ?? '');
      return (ARPABET_STRESS[stress] ?? '') + sound;
    })
    .join('');
