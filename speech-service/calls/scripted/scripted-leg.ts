/*
 * Acts out the far end of a phone call by a script. One timer field carries the call from the
 * first tick through ringing to a repeating beat, which plays queued speech to the person and puts
 * what they say, with an echo of that speech, into the feed. Whichever last state is reached, the
 * watcher from the constructor stops the timer, settles waiting speech and ends the feed.
 */
import type { PhoneScript } from '../../control/phone-script.ts';
import { LINE_RATE } from '../../sound/rates.ts';
import { LegStates } from '../leg-states.ts';
import { type Heard, isLast, type Leg, type LegState } from '../line.ts';
import { secondsOf } from '../line-sound.ts';
import { SoundFeed } from '../sound-feed.ts';
import { ScriptedPerson } from './scripted-person.ts';

const TICK_MS = 20;

interface Spoken {
  sound: Int16Array;
  /** How many samples of it have been heard. */
  at: number;
  settle: (heard: Heard) => void;
}

/** A phone with a person at it who keeps to a script. Nothing of it leaves this program. */
export class ScriptedLeg implements Leg {
  readonly from: string;
  readonly sound = new SoundFeed();
  readonly #script: Required<PhoneScript>;
  readonly #states = new LegStates();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #hears: Spoken[] = [];

  /** `lines` are the sound of all that the person says; nobody picks up before it is there. */
  constructor(from: string, script: Required<PhoneScript>, lines: Promise<Int16Array[]>) {
    this.from = from;
    this.#script = script;
    this.watch((state) => {
      if (!isLast(state)) return;
      clearTimeout(this.#timer);
      this.hush();
      this.sound.end();
    });
    // Even a script that fails at once does so a tick later, so whoever creates the leg can watch
    // it first.
    this.#timer = setTimeout(() => this.#ring(lines), TICK_MS);
  }

  watch = (hear: (state: LegState) => void) => this.#states.watch(hear);

  speak = (sound: Int16Array) =>
    new Promise<Heard>((settle) => {
      if (this.#states.now?.name === 'answered') this.#hears.push({ sound, at: 0, settle });
      else settle({ heardSeconds: 0 });
    });

  hush() {
    // The queue is emptied before anything settles. A piece cut off after half of `LINE_RATE`
    // samples gives 0.5 seconds, one that had not begun gives 0.
    for (const { at, settle } of this.#hears.splice(0)) settle({ heardSeconds: at / LINE_RATE });
  }

  hangUp = () => this.#states.become({ name: 'ended' });

  #ring(lines: Promise<Int16Array[]>) {
    const { goes, ringMs } = this.#script;
    if (goes === 'fails') return this.#states.become({ name: 'failed', reason: 'The number cannot be reached' });
    if (goes === 'busy') return this.#states.become({ name: 'busy' });
    this.#states.become({ name: 'ringing' });
    this.#timer = setTimeout(() => {
      if (goes === 'no_answer') return this.#states.become({ name: 'no_answer' });
      lines.then(
        (sound) => this.#pickUp(sound),
        (error: Error) => this.#states.become({ name: 'failed', reason: error.message }),
      );
    }, ringMs);
  }

  #pickUp(lines: Int16Array[]) {
    this.#states.become({ name: 'answered', by: this.#script.goes === 'voicemail' ? 'voicemail' : 'person' });
    this.#live(new ScriptedPerson(lines, this.#script));
  }

  /** Lets the time on the line pass, as much as has gone by since the last moment. */
  #live(person: ScriptedPerson, before = performance.now()) {
    // The beat that hangs up below still sets one more timer; this check ends the loop there.
    if (this.#states.over) return;
    const now = performance.now();
    // Timers come late, so the measured time counts and not `TICK_MS`: 30 ms at speed 2 make 0.06
    // × `LINE_RATE` samples.
    const length = Math.round(((now - before) / 1000) * this.#script.speed * LINE_RATE);
    this.sound.add(this.#pass(person, length));
    if (person.isDone && this.#script.hangsUp) this.hangUp();
    this.#timer = setTimeout(() => this.#live(person, now), TICK_MS);
  }

  /** What comes from this phone meanwhile. */
  #pass(person: ScriptedPerson, length: number): Int16Array {
    const [next] = this.#hears;
    if (!next) return person.pass(length, 0);
    if (next.at === 0) person.beginToHear();
    // The last stretch may be shorter: of 500 samples, beats of 160 take 160, 160, 160 and 20. The
    // next piece waits for the next beat.
    const heard = next.sound.subarray(next.at, next.at + length);
    next.at += heard.length;
    if (next.at >= next.sound.length) {
      this.#hears.shift();
      next.settle({ heardSeconds: secondsOf(next.sound) });
    }
    const sound = person.pass(length, heard.length);
    // `sound` is a new array of `length` samples and `heard` is never longer, so each index exists
    // and the person's own lines stay unchanged.
    for (const [i, sample] of heard.entries()) sound[i]! += sample * this.#script.echo;
    return sound;
  }
}
