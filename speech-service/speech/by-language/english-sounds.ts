/** The sounds of taught words and of accents, as the other synthesizer spells them, in the spelling of English voices. */
const SOUNDS: Readonly<Record<string, string>> = {
  'A:': 'aa',
  '0': 'aa',
  a: 'ae',
  'a:': 'aa',
  V: 'ah',
  'O:': 'ao',
  O: 'ao',
  oU: 'ow',
  'o:': 'ow',
  o: 'ow',
  U: 'uh',
  'u:': 'uw',
  u: 'uw',
  I: 'ih',
  'i:': 'iy',
  i: 'iy',
  eI: 'ey',
  'e:': 'ey',
  e: 'eh',
  E: 'eh',
  'E:': 'eh',
  '@': 'ax',
  '3': 'er',
  '3:': 'er',
  aI: 'ay',
  OI: 'oy',
  aU: 'aw',
  p: 'p',
  b: 'b',
  t: 't',
  d: 'd',
  k: 'k',
  g: 'g',
  f: 'f',
  v: 'v',
  T: 'th',
  D: 'dh',
  s: 's',
  z: 'z',
  S: 'sh',
  Z: 'zh',
  tS: 'ch',
  dZ: 'jh',
  ts: 't s',
  x: 'k',
  C: 'hh',
  h: 'hh',
  m: 'm',
  n: 'n',
  N: 'ng',
  'n^': 'n y',
  l: 'l',
  'l^': 'l y',
  r: 'r',
  R: 'r',
  '*': 'd',
  j: 'y',
  w: 'w',
  B: 'v',
  Q: 'g',
};
const LONGEST = 2;

const VOWEL = /^(?:a[aehowxy]|e[hry]|i[hy]|o[wy]|u[hw])/;
export const isVowel = (sound = '') => VOWEL.test(sound);

export const englishSound = (spelt: string): string | undefined => SOUNDS[spelt];

/** Of a whole word. Each vowel says whether it is stressed. */
export function englishSounds(spelling: string): string {
  const sounds: string[] = [];
  let stress = '0';
  for (let at = 0; at < spelling.length;) {
    const length = SOUNDS[spelling.slice(at, at + LONGEST)] ? LONGEST : 1;
    const sound = SOUNDS[spelling.slice(at, at + length)];
    if (spelling[at] === "'") stress = '1';
    if (sound && isVowel(sound)) {
      // The weak vowel has no strong form of its own.
      sounds.push(sound === 'ax' && stress === '1' ? 'ah1' : sound + stress);
      stress = '0';
    } else if (sound) sounds.push(sound);
    at += length;
  }
  return sounds.join(' ');
}
