import type { WebSocket } from 'ws';
import type { RecentCallOutcome } from '#shared/wire/telephony.ts';
import { LegStates } from '../calls/leg-states.ts';
import { type Heard, isLast, type Leg, type LegState } from '../calls/line.ts';
import { SoundFeed } from '../calls/sound-feed.ts';
import { say } from '../texts.ts';
import { CallSound } from './call-sound.ts';

/** A connection to another phone, from the first ring to the end. */
export class PhoneLeg implements Leg {
  readonly from: string;
  readonly sound = new SoundFeed();
  /** What became of it, once it is over. */
  outcome: RecentCallOutcome = 'error';
  /** Ends the call at the provider, where closing its sound isn't enough. */
  disconnect: (() => Promise<void>) | undefined;
  readonly #states = new LegStates();
  #call: CallSound | undefined;
  #leaving = false;
  #late: NodeJS.Timeout | undefined;

  constructor(from: string) {
    this.from = from;
    this.watch((state) => {
      if (!isLast(state)) return;
      clearTimeout(this.#late);
      this.sound.end();
      void this.#call?.close();
    });
  }

  get over() {
    return this.#states.over;
  }

  /** Somebody has hung up here, and the provider may not know it yet. */
  get leaving() {
    return this.#leaving;
  }

  /** Its sound has come once. */
  get connected() {
    return this.#call !== undefined;
  }

  get heardSeconds() {
    return this.#call?.heardSeconds ?? 0;
  }

  watch = (hear: (state: LegState) => void) => this.#states.watch(hear);

  speak = (sound: Int16Array): Promise<Heard> => this.#call?.speak(sound) ?? Promise.resolve({ heardSeconds: 0 });

  hush = () => this.#call?.hush();

  hangUp = () => void this.leave({ name: 'ended' }, 'completed');

  become = (state: LegState) => this.#states.become(state);

  /** What the next step may take at most. Whoever waits for it in vain hangs up. */
  within(seconds: number, state: LegState, outcome: RecentCallOutcome = 'error') {
    clearTimeout(this.#late);
    if (!this.over) this.#late = setTimeout(() => void this.leave(state, outcome), seconds * 1000).unref();
  }

  /** Both sides can be heard over this socket; `by` tells who is at the other end. */
  connect(socket: WebSocket, by: 'person' | 'voicemail', begun: () => void) {
    this.#call = new CallSound(socket, {
      begun: () => {
        begun();
        this.become({ name: 'answered', by });
      },
      hear: (sound) => this.sound.add(sound),
      gone: (how) => {
        if (this.#leaving || this.over) return;
        this.outcome = how === 'hung up' ? 'caller_hung_up' : 'error';
        if (how === 'hung up') this.become({ name: 'ended' });
        else this.become({ name: 'failed', reason: say('The connection to the phone network broke off') });
      },
    });
  }

  /** Hangs up; the state follows once the other phone is free, or when it can't be told any more. */
  async leave(state: LegState, outcome: RecentCallOutcome) {
    if (this.over || this.#leaving) return;
    this.#leaving = true;
    this.outcome = outcome;
    let last = state;
    const freed = Promise.resolve(this.disconnect?.()).catch((error: Error) => {
      if (!this.#call) last = { name: 'failed', reason: error.message };
    });
    // An answered call ends with its sound, whatever the provider says to it.
    await (this.#call?.close() ?? freed);
    this.become(last);
  }
}
