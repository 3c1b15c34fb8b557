import type * as v from 'valibot';
import type { DubSegment, sentLine } from '#shared/wire/dub-line.ts';
import { Refusal } from '../refusal.ts';

/** Gives each line that was sent its name. One without any is called by its place. */
export const readLines = (
  sent: readonly v.InferOutput<typeof sentLine>[],
  names: readonly string[] = [],
): DubSegment[] =>
  sent.map((line, at) => {
    if (line.end < line.start) throw new Refusal(422, `Line ${at + 1} has no proper times`);
    return { ...line, id: names[at] ?? line.id ?? String(at), text: line.text ?? '' };
  });
