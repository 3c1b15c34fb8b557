import { forLog } from '../refusal.ts';
import type { Service } from '../service.ts';
import { UNKNOWN_WORDS } from './agent-words.ts';
import type { Leg } from './line.ts';
import { listenToLine } from './listen-to-line.ts';
import type { PhoneCall } from './phone-call.ts';
import { Remark } from './remark.ts';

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
    service.journal.write(`Words on the phone could not be written down: ${forLog(error)}`);
  const begin = (task: Promise<void>) => {
    const safe = task.catch(noteFault).finally(() => work.delete(safe));
    work.add(safe);
  };
  let now: { t: number; remark: Remark } | undefined;

  const finish = async (sound: Int16Array, { t, remark } = now!) => {
    remark.hear(sound);
    const text = await remark.end().catch((error: Error) => {
      noteFault(error);
      return UNKNOWN_WORDS;
    });
    if (text) call.say('caller', text, t);
    else call.draft('caller', '', t);
    said(text);
  };
  begin(
    listenToLine(leg.sound, {
      begins: (recent) => {
        if (ignores(recent)) return false;
        const t = call.seconds;
        now = { t, remark: new Remark(service, (text) => text && call.draft('caller', text, t)) };
        begins();
        return true;
      },
      goesOn: (sound) => now!.remark.hear(sound),
      ends: (sound) => begin(finish(sound)),
    }),
  );
  return async () => {
    while (work.size > 0) await Promise.all(work);
  };
}
