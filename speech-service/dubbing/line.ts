import * as v from 'valibot';
import { growing } from '#shared/utils/stored.ts';
import type { DubSegment, sentLine } from '#shared/wire/dub-line.ts';
import { Refusal } from '../refusal.ts';

/** Lines in a file beside the film, with whatever else is known of them. */
export const keptLines = v.array(
  growing({ id: v.string(), start: v.number(), end: v.number(), text: v.string() }),
) as v.GenericSchema<unknown, DubSegment[]>;

/** Gives each line that was sent its name. One without any is called by its place. */
export const readLines = (
  sent: readonly v.InferOutput<typeof sentLine>[],
  names: readonly string[] = [],
): DubSegment[] =>
  sent.map((line, at) => {
    if (line.end < line.start) throw new Refusal(422, `Line ${at + 1} has no proper times`);
    return { ...line, id: names[at] ?? line.id ?? String(at), text: line.text ?? '' };
  });
