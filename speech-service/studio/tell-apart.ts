import { diarising } from '../engines/diarisers.ts';
import { hearSpeakers, type PieceToldApart } from '../native/hear-speakers.ts';
import { joinSpeakers } from '../native/join-speakers.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Turn } from '../hearing/who-speaks.ts';

/** How far a recording has been listened to, and by which model. */
export interface ToldSoFar {
  by: string;
  pieces: PieceToldApart[];
}

interface Wish {
  signal: AbortSignal;
  /** So many people speak, where somebody has told it. */
  speakers?: number | undefined;
  /** Of a long recording, from before the work was cut off. */
  kept?: ToldSoFar | undefined;
  keep?: (told: ToldSoFar) => Promise<void>;
}

/** Who speaks when in a recording. Nobody tells it where no engine can: then the voices are compared. */
export async function tellApart(
  service: Service,
  path: string,
  { signal, speakers, kept, keep }: Wish,
): Promise<Turn[] | undefined> {
  const weights = diarising(service);
  if (!weights) return undefined;
  const { id: by } = weights;
  const pieces = kept?.by === by ? kept.pieces : [];
  try {
    const diariser = await service.engines.diariser(weights, signal);
    for await (const piece of hearSpeakers(diariser, path, pieces.at(-1)?.end)) {
      pieces.push(piece);
      await keep?.({ by, pieces });
    }
  } catch (error) {
    signal.throwIfAborted();
    // The journal has it, and the settings tell why it is no longer used.
    if (error instanceof Refusal) return undefined;
    throw error;
  }
  return joinSpeakers(pieces, speakers);
}
