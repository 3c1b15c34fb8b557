import type { Said } from './ports.ts';

/** After so long a pause a sentence has ended, or might have. */
const PAUSE_S = 0.5;
const SENTENCE_END = /[.!?…。！？]["'”’»)]*$/u;
/** The point of "Mr." ends no sentence, but costs only a shorter line. */
const LONGEST_S = 8;

type Line = Said & { words: Said[] };

/** Words become lines that end with a sentence, at a pause, or after so long that nobody would read on. */
export function linesOfWords(words: readonly Said[]): Line[] {
  const lines: Said[][] = [];
  for (const word of words) {
    const line = lines.at(-1);
    const last = line?.at(-1);
    const goesOn =
      last &&
      word.start - last.end < PAUSE_S &&
      !SENTENCE_END.test(last.text) &&
      word.end - line![0]!.start <= LONGEST_S;
    if (goesOn) line!.push(word);
    else lines.push([word]);
  }
  return lines.map((line) => ({
    start: line[0]!.start,
    end: line.at(-1)!.end,
    text: line.map(({ text }) => text).join(' '),
    words: line,
  }));
}
