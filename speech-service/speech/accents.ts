/** How the sounds of a language change with where its speaker comes from. Each rule puts one sound in another's place. */
interface Accent {
  of: 'american' | 'british' | 'chinese';
  /** The new sound after the old one; a word's first sound with 4, its last one with 1, any with 0. */
  rules: readonly string[];
  /** Every syllable takes nearly the same time. */
  even?: true;
}

const LANGUAGES = {
  american: 'language en\nphonemes en-us\ndictrules 3 6',
  british: 'language en\nphonemes en-rp',
  chinese: 'language cmn\nphonemes cmn\ndictionary cmn\nwords 1\npitch 80 118\ndict_min 100000',
};
const EVEN = 'stressLength 170 150 175 175 0 0 200 225';

/** Where the tip of the tongue stays behind the teeth. */
const FLAT = ['0 ts.h tsh', '0 ts. ts', '0 s. s', '0 i. i['];

const ACCENTS: Record<string, Accent> = {
  'en-x-au': { of: 'british', rules: ['0 eI aI', '0 aI OI', '0 oU aU'] },
  'en-x-ca': { of: 'american', rules: ['0 aU oU', '0 A: O:'] },
  'en-x-in': { of: 'british', rules: ['0 T t', '0 D d', '0 w v', '0 r R', '0 eI e:', '0 oU o:'], even: true },
  'en-x-zh': { of: 'american', rules: ['0 T s', '0 D d', '0 v w', '0 r l', '0 I i:', '1 d t', '1 g k'], even: true },
  'en-x-ko': { of: 'american', rules: ['0 f p', '0 v b', '0 z dZ', '0 T s', '0 D d', '0 r *', '0 I i:'], even: true },
  'en-x-ja': { of: 'british', rules: ['0 l *', '0 r *', '0 T s', '0 D z', '0 v b', '0 3: A:', '0 V a'], even: true },
  'en-x-pt': { of: 'american', rules: ['0 T t', '0 D d', '4 r h', '0 I i:', '0 a E', '1 l w'], even: true },
  'en-x-ru': { of: 'american', rules: ['0 w v', '0 T s', '0 D z', '0 h x', '0 r R', '0 I i:', '0 3: E'] },
  'cmn-x-hen': { of: 'chinese', rules: ['0 w v', '0 ts. ts'] },
  'cmn-x-sha': { of: 'chinese', rules: ['0 w v', '4 n n', '0 n N'] },
  'cmn-x-sic': { of: 'chinese', rules: [...FLAT, '0 z. z', '4 n l', '0 N n'] },
  'cmn-x-gui': { of: 'chinese', rules: [...FLAT, '0 z. z', '4 l n', '0 N n'] },
  'cmn-x-yun': { of: 'chinese', rules: ['0 i. i[', '0 N n', '0 z. z'] },
  'cmn-x-gln': { of: 'chinese', rules: [...FLAT, '0 z. i', '4 l n'] },
  'cmn-x-jin': { of: 'chinese', rules: ['0 z. l', '0 w v'] },
  'cmn-x-shi': { of: 'chinese', rules: ['0 z. l'] },
  'cmn-x-gan': { of: 'chinese', rules: ['4 n n', '0 n N', '0 ts.h tsh'] },
  'cmn-x-nin': { of: 'chinese', rules: ['0 N n', '0 w v'] },
  'cmn-x-qin': { of: 'chinese', rules: ['0 z. i', '0 s. s'] },
  'cmn-x-don': { of: 'chinese', rules: ['0 ts. ts', '0 z. i', '0 w v'] },
};

export const findAccent = (code: string): Accent | undefined => ACCENTS[code];

/** The synthesizer's description of an accent that it doesn't bring along. */
export function accentFile(code: string): string | undefined {
  const accent = findAccent(code);
  if (!accent) return undefined;
  const { of, rules, even } = accent;
  return [`name ${code}`, LANGUAGES[of], ...(even ? [EVEN] : []), ...rules.map((rule) => `replace ${rule}`), ''].join(
    '\n',
  );
}
