import type { Stretch } from './detector.ts';

export interface SpokenLine extends Stretch {
  text: string;
}

/** A viewer reads a line, and an actor speaks it, in about so many seconds. */
const LINE_S = 6;
/** So far from where a sentence should end by its length, a pause is taken for its end. */
const NEAR_S = 1;

/** Lays a text out over the time it was spoken in, sentence by sentence, each ending at a pause where there is one. */
export function spreadText(text: string, { start, end }: Stretch, speech: readonly Stretch[]): SpokenLine[] {
  const secondsPerLetter = (end - start) / Math.max(1, text.length);
  const pieces: string[] = [];
  for (const { segment } of new Intl.Segmenter(undefined, { granularity: 'sentence' }).segment(text)) {
    const last = pieces.at(-1);
    if (last !== undefined && (last.length + segment.length) * secondsPerLetter <= LINE_S)
      pieces[pieces.length - 1] = last + segment;
    else pieces.push(segment);
  }
  const inside = speech.filter((one) => one.end > start && one.start < end);
  const pauses = inside.slice(1).map((next, i) => ({ start: inside[i]!.end, end: next.start }));
  let at = start;
  let letters = 0;
  return pieces.map((piece, i) => {
    letters += piece.length;
    const line = { start: at, end, text: piece.trim() };
    if (i === pieces.length - 1) return line;
    const wanted = start + letters * secondsPerLetter;
    const distance = (pause: Stretch) => Math.abs((pause.start + pause.end) / 2 - wanted);
    const pause = pauses
      .filter((one) => one.start > at && distance(one) < NEAR_S)
      .toSorted((one, other) => distance(one) - distance(other))[0];
    at = pause?.end ?? wanted;
    return { ...line, end: pause?.start ?? wanted };
  });
}
