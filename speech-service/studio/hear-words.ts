import * as v from 'valibot';
import type { Listening } from '../engines/availability.ts';
import { type HeardPiece, hearRecording } from '../native/hear-recording.ts';
import type { Service } from '../service.ts';
import type { Stretch } from '../hearing/detector.ts';
import { openListener } from './listener.ts';

const span = { start: v.number(), end: v.number() };
const line = v.object({ ...span, text: v.string() });
export const heardSoFar = v.object({
  /** The model that has understood it, and the language that it was told. */
  by: v.string(),
  pieces: v.array(
    v.object({
      ...span,
      language: v.optional(v.string()),
      lines: v.array(v.object({ ...line.entries, words: v.optional(v.array(line)) })),
      missed: v.array(v.object(span)),
    }),
  ),
});
export type HeardSoFar = v.InferOutput<typeof heardSoFar>;

/** What is known of a recording while it is being listened to, and outlasts a sudden end. */
export interface Notes {
  read: () => HeardSoFar | undefined;
  write: (heard: HeardSoFar) => Promise<void>;
  /** How much is written down, from 0 to 1. */
  tell: (share: number) => void;
}

interface Recording {
  path: string;
  /** Where somebody speaks. */
  speech: readonly Stretch[];
  language?: string | undefined;
  signal: AbortSignal;
}

/** What was understood before the work was cut off isn't listened to again. */
export async function hearWords(
  service: Service,
  ears: Listening,
  { signal, speech, ...recording }: Recording,
  notes?: Notes,
): Promise<HeardSoFar['pieces']> {
  const listener = await openListener(service, ears, signal);
  const by = [ears.model ?? ears.engine, recording.language].filter(Boolean).join(' ');
  const kept = notes?.read();
  const pieces: HeardPiece[] = kept?.by === by ? kept.pieces : [];
  const end = speech.at(-1)?.end ?? 0;
  const from = pieces.at(-1)?.end ?? 0;
  if (end > 0) notes?.tell(from / end);
  for await (const piece of hearRecording(listener, { ...recording, speech, from })) {
    pieces.push(piece);
    await notes?.write({ by, pieces });
    notes?.tell(piece.end / end);
  }
  return pieces;
}
