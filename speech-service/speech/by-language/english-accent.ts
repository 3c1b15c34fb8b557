import { findAccent } from '../accents.ts';
import { englishSound, isVowel } from './english-sounds.ts';
import { fliteSounds, type Lexicon } from '../flite.ts';

/** How Americans say the words that have been spoken with an accent. */
const known = new Map<string, readonly string[]>();
const MOST_KNOWN = 20_000;

const WORD = /(?<![\p{L}\p{N}'.@/-])[a-z]{2,}(?![\p{L}\p{N}'@/-])/giu;

/** The words of a text as they are said with an accent, where that isn't as Americans say them. */
export async function accentedWords(text: string, accent: string): Promise<Lexicon> {
  if (!isAccented(accent)) return {};
  const words = new Set(text.match(WORD)?.flatMap((word) => (isPlain(word) ? [word.toLowerCase()] : [])));
  const unknown = [...words].filter((word) => !known.has(word));
  if (unknown.length > 0) {
    const sounds = await fliteSounds(unknown);
    if (known.size > MOST_KNOWN) known.clear();
    // A word that is read as two would move all others.
    if (sounds.length === unknown.length) for (const [i, word] of unknown.entries()) known.set(word, sounds[i]!);
  }
  const accented = [...words].map((word) => [word, withAccent(word, known.get(word) ?? [], accent).join(' ')] as const);
  return Object.fromEntries(accented.filter(([word, said]) => said !== (known.get(word) ?? []).join(' ')));
}

/** Abbreviations are read as other words. */
const isPlain = (word: string) => !/[A-Z]{2}/.test(word) && /[aeiouy]/i.test(word);

const BRITISH = 'en-gb';

const isAccented = (accent: string) => accent.startsWith(BRITISH) || findAccent(accent) !== undefined;

function withAccent(word: string, sounds: readonly string[], accent: string): readonly string[] {
  const { of, rules } = findAccent(accent) ?? { of: 'british', rules: [] };
  const said = of === 'british' ? british(word, sounds) : sounds;
  const changes = rules.map((rule) => {
    const [place, from = '', to = ''] = rule.split(' ');
    return { place, from: englishSound(from), to: englishSound(to) };
  });
  return said.map((sound, at) => {
    const [, name = '', stress = ''] = /^(\w+?)(\d?)$/.exec(sound)!;
    const isThere = { 0: true, 1: at === said.length - 1, 4: at === 0 };
    const change = changes.find(({ place, from }) => from === name && isThere[Number(place) as keyof typeof isThere]);
    return change?.to && isVowel(change.to) === isVowel(name) ? change.to + stress : sound;
  });
}

/** An r is heard before vowels alone, "bath" has the sound of "father", and "hot" is round. */
const british = (word: string, sounds: readonly string[]): string[] =>
  sounds.flatMap((sound, at) => {
    const [before = '', next = '', afterNext = ''] = [sounds[at - 1], sounds[at + 1], sounds[at + 2]];
    if (sound === 'r' && isVowel(before) && !isVowel(next)) return /^(?:aa|ao)/.test(before) ? [] : ['ax0'];
    if (sound === 'er0') return isVowel(next) ? ['ax0', 'r'] : ['ax0'];
    if (sound === 'ae1' && /^(?:f|s|th)$/.test(next) && !isVowel(afterNext)) return ['aa1'];
    if (sound === 'ae1' && next === 'n' && /^(?:s|ch)$/.test(afterNext)) return ['aa1'];
    if (sound === 'aa1' && next !== 'r' && /o/.test(word) && !/a/.test(word)) return ['ao1'];
    return [sound];
  });
