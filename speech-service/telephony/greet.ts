/*
 * Passes a greeting on to a phone leg while it is being made, and ends the call once it was heard.
 */
import { type Heard, isLast } from '../calls/line.ts';
import { Refusal } from '../refusal.ts';
import type { PhoneWish } from '../studio/phone-sound.ts';
import type { PhoneLeg } from './phone-leg.ts';

export type SpeakForPhone = (
  wish: PhoneWish,
  signal: AbortSignal,
  hear: (sound: Int16Array<ArrayBuffer>) => void,
) => Promise<void>;

/** Says the greeting to whoever has phoned, and hangs up. */
export async function greet(leg: PhoneLeg, wish: PhoneWish, speak: SpeakForPhone): Promise<void> {
  const over = new AbortController();
  leg.watch((state) => isLast(state) && over.abort());
  const heard: Promise<Heard>[] = [];
  try {
    await speak(wish, over.signal, (sound) => void heard.push(leg.speak(sound)));
    // These settle as the other side hears the sound; hanging up sooner would cut off the end.
    await Promise.all(heard);
    leg.hangUp();
  } catch (error) {
    const unavailable = error instanceof Refusal && [409, 503].includes(error.status);
    // Does nothing if the leg is already over, such as after the abort.
    await leg.leave({ name: 'ended' }, unavailable ? 'engine_unavailable' : 'synthesis_failed');
  }
}
