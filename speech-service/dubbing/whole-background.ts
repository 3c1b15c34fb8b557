import { existsSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { examineMedia, lastSeconds } from '../media/media.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';
import { type Dub, MIXES } from './dubs.ts';
import { BED, separateAgain } from './prepare.ts';

/** Those that were found whole, by size and time. */
const found = new WeakMap<Dub, string>();
/** A sound comes in parts of this length at most. */
const PART_S = 0.2;

/** How long it should be, where a part of it is missing; 0 where even that can't be told. */
async function secondsOfBroken(dub: Dub, signal: AbortSignal): Promise<number | undefined> {
  const path = dub.pathOf(BED);
  if (!existsSync(path)) return 0;
  const { size, mtimeMs } = await stat(path);
  const mark = `${size} ${mtimeMs}`;
  if (found.get(dub) === mark) return undefined;
  const { seconds, last } = await lengthsOf(path, signal).catch((error: unknown) => {
    signal.throwIfAborted();
    if (error instanceof Refusal) return { seconds: 0, last: 0 };
    throw error;
  });
  if (seconds === 0 || last < seconds - PART_S) return seconds;
  found.set(dub, mark);
  return undefined;
}

const lengthsOf = async (path: string, signal: AbortSignal) => ({
  seconds: (await examineMedia(path, signal)).seconds,
  last: await lastSeconds(path, 'sound', signal),
});

/** What sounds behind the speech of a film. One that a broken disk has cut off would fall silent there: it is made anew. */
export async function wholeBackground(service: Service, dub: Dub, signal: AbortSignal): Promise<string> {
  const isThere = dub.facts.hasBackground === true;
  const seconds = isThere ? await secondsOfBroken(dub, signal) : 0;
  if (seconds !== undefined) {
    const isMade =
      isThere &&
      (await dub.shared.run(BED, signal, (stop) =>
        service.activity.during('dub', async () => {
          const isDone = await separateAgain(service, dub, seconds, stop);
          // What was made with half of it is as silent.
          if (isDone) await dub.removeDerived(Object.values(MIXES));
          return isDone;
        }),
      ));
    if (!isMade)
      throw new Refusal(409, {
        code: 'dub_background_unavailable',
        message: say('The video’s own music and noises could not be kept apart from its speech'),
      });
  }
  return dub.pathOf(BED);
}
