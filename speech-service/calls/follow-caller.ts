import type { Service } from '../service.ts';
import { UNKNOWN_WORDS } from './agent-words.ts';
import type { Leg } from './line.ts';
import { listenToLine } from './listen-to-line.ts';
import type { PhoneCall } from './phone-call.ts';
import { understand } from './understand.ts';

export interface CallerListener {
  /** Whether it isn't them who speaks there. */
  ignores: (recent: Int16Array) => boolean;
  begins: () => void;
  /** They have finished; `text` is empty where it was only noise. */
  said: (text: string) => void;
}

/** Writes down what the other side says. Gives what settles when all of it is written that was said so far. */
export function followCaller(service: Service, call: PhoneCall, leg: Leg, { ignores, begins, said }: CallerListener) {
  const work = new Set<Promise<void>>();
  const noteFault = (error: Error) =>
    service.journal.write(`Words on the phone could not be written down: ${error.message}`);
  const begin = (task: Promise<void>) => {
    const safe = task.catch(noteFault).finally(() => work.delete(safe));
    work.add(safe);
  };
  let now = { t: 0, isOver: true };

  const look = async (sound: Int16Array, spoken = now) => {
    const text = await understand(service, sound, false);
    if (text && !spoken.isOver) call.draft('caller', text, spoken.t);
  };
  const finish = async (sound: Int16Array, spoken = now) => {
    const text = await understand(service, sound, true).catch((error: Error) => {
      noteFault(error);
      return UNKNOWN_WORDS;
    });
    spoken.isOver = true;
    if (text) call.say('caller', text, spoken.t);
    else call.draft('caller', '', spoken.t);
    said(text);
  };
  begin(
    listenToLine(leg.sound, {
      begins: (recent) => {
        if (ignores(recent)) return false;
        now = { t: call.seconds, isOver: false };
        begins();
        return true;
      },
      goesOn: (sound) => begin(look(sound)),
      ends: (sound) => begin(finish(sound)),
    }),
  );
  return async () => {
    while (work.size > 0) await Promise.all(work);
  };
}
