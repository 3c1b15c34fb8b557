import { parsePauseMarkers } from '#shared/utils/manuscript/pauses.ts';

/** Reaction tags become sounds where an engine knows them; elsewhere they are read out. */
const SOUNDS: Record<string, string> = {
  '[laughter]': 'ha ha ha,',
  '[sigh]': 'haah,',
  '[breath]': ', ,',
  '[confirmation-en]': 'mm-hm,',
  '[question-en]': 'hm?',
  '[question-ah]': 'ah?',
  '[question-oh]': 'oh?',
  '[question-ei]': 'ay?',
  '[question-yi]': 'ee?',
  '[surprise-ah]': 'ah!',
  '[surprise-oh]': 'oh!',
  '[surprise-wa]': 'wah!',
  '[surprise-yo]': 'yo!',
  '[dissatisfaction-hnn]': 'hnn,',
};

/** Up to the end of a sentence. A full stop within a number, an address or an abbreviation is none. */
const SENTENCES = /(?:[^.!?…。！？।॥؟۔\n]|\.(?=[\p{L}\p{N}]))+[.!?…。！？।॥؟۔\n]*|[.!?…。！？।॥؟۔\n]+/gu;

const LONGEST = 400;
/** What somebody who listens already hears first is about a sentence. Each stretch then lasts until the next is ready. */
const FIRST = 40;

/** They stand for the double brackets between which the synthesizer reads its own spelling of sounds. */
const [PHONES, END] = ['\uE000', '\uE001'];

/** Keeps the synthesizer's spelling of a word apart from what people write. */
export const asPhones = (spelling: string): string => (spelling ? PHONES + spelling + END : '');

export interface Stretch {
  /** None where a script begins with a pause. */
  words: string;
  /** After them, in milliseconds. */
  pause: number;
}

/** The script in stretches short enough that a cancelled take stops soon, cut where a reader would pause. */
export const splitScript = (text: string, reactions: readonly string[], isHeard = false): Stretch[] =>
  parsePauseMarkers(text).flatMap(({ text: said, pause }) => {
    const pieces = cutScript(said, reactions, isHeard);
    const last = pieces.pop() ?? '';
    if (!last && !pause) return [];
    return [...pieces.map((words) => ({ words, pause: 0 })), { words: last, pause }];
  });

function cutScript(text: string, reactions: readonly string[], isHeard: boolean): string[] {
  const spoken = reactions
    .reduce((rest, tag) => rest.replaceAll(tag, ` ${SOUNDS[tag] ?? ''} `), text)
    // Double brackets would switch the synthesizer to phonetic spelling.
    .replaceAll(/\[+|\]+/g, ' ');
  const pieces: string[] = [];
  let piece = '';
  for (const sentence of spoken.match(SENTENCES) ?? [])
    for (const part of cut(sentence)) {
      const most = isHeard ? Math.min(LONGEST, FIRST * 2 ** pieces.length) : LONGEST;
      if (piece && piece.length + part.length > most) {
        pieces.push(piece);
        piece = '';
      }
      piece += part;
    }
  if (piece) pieces.push(piece);
  return pieces
    .map((part) => part.trim().replaceAll(PHONES, '[[').replaceAll(END, ']]'))
    .filter((part) => /[\p{L}\p{N}]/u.test(part));
}

/** A sentence without end is cut between words, a word without end anywhere. */
function* cut(sentence: string) {
  let rest = sentence;
  while (rest.length > LONGEST) {
    const blank = rest.lastIndexOf(' ', LONGEST);
    const end = blank > LONGEST / 2 ? blank + 1 : LONGEST;
    yield rest.slice(0, end);
    rest = rest.slice(end);
  }
  yield rest;
}
