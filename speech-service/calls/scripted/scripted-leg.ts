import type { PhoneScript } from '../../control/phone-script.ts';
import { LINE_RATE } from '../../speech/rates.ts';
import { LegStates } from '../leg-states.ts';
import { type Heard, isLast, type Leg, type LegState } from '../line.ts';
import { secondsOf } from '../line-sound.ts';
import { SoundFeed } from '../sound-feed.ts';

const TICK_MS = 20;
/** So long a person waits before they answer, and before they go on by themselves, at any speed. */
const MANNERS_S = 1.2;
const PATIENCE_S = 10;
/** So long they have listened before they cut in. */
const CUT_IN_S = 0.8;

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
  /** What the person has yet to say. */
  #lines: Int16Array[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #hears: Spoken[] = [];
  #says: { sound: Int16Array; at: number } | undefined;
  /** How many things they have heard the beginning of, and for how long they have heard nothing, or the last of them. */
  #things = 0;
  #quietS = 0;
  #heardS = 0;
  /** Nobody has answered them yet. */
  #waits = false;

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
    this.#timer = setTimeout(() => this.#ring(lines), TICK_MS);
  }

  watch = (hear: (state: LegState) => void) => this.#states.watch(hear);

  speak = (sound: Int16Array) =>
    new Promise<Heard>((settle) => {
      if (this.#states.now?.name === 'answered') this.#hears.push({ sound, at: 0, settle });
      else settle({ heardSeconds: 0 });
    });

  hush() {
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
    this.#lines = lines;
    this.#states.become({ name: 'answered', by: this.#script.goes === 'voicemail' ? 'voicemail' : 'person' });
    this.#live();
  }

  /** Lets the time on the line pass, as much as has gone by since the last moment. */
  #live(before = performance.now()) {
    if (this.#states.over) return;
    const now = performance.now();
    const length = Math.round(((now - before) / 1000) * this.#script.speed * LINE_RATE);
    this.sound.add(this.#pass(length));
    this.#timer = setTimeout(() => this.#live(now), TICK_MS);
  }

  /** What comes from this phone meanwhile. */
  #pass(length: number): Int16Array {
    const sound = new Int16Array(length);
    const [heard] = this.#hears;
    if (heard) {
      if (heard.at === 0) {
        this.#things++;
        this.#heardS = 0;
        this.#waits = false;
      }
      const piece = heard.sound.subarray(heard.at, heard.at + length);
      sound.set(piece.map((sample) => sample * this.#script.echo));
      heard.at += piece.length;
      this.#heardS += secondsOf(piece);
      this.#quietS = 0;
      if (heard.at >= heard.sound.length) {
        this.#hears.shift();
        heard.settle({ heardSeconds: secondsOf(heard.sound) });
      }
    } else this.#quietS += length / LINE_RATE / this.#script.speed;
    this.#behave();
    if (!this.#says) return sound;
    const { sound: line, at } = this.#says;
    for (const [i, sample] of line.subarray(at, at + length).entries()) sound[i] = sound[i]! + sample;
    this.#says.at += length;
    this.#quietS = 0;
    if (this.#says.at >= line.length) this.#says = undefined;
    return sound;
  }

  #behave() {
    if (this.#says || this.#things < this.#script.hears) return;
    const cutsIn = this.#script.interrupts && !this.#waits && this.#things === 2 && this.#heardS > CUT_IN_S;
    const mayCutIn = this.#script.interrupts && this.#things < 2;
    if (mayCutIn || (!cutsIn && this.#quietS < (this.#waits ? PATIENCE_S : MANNERS_S))) return;
    const sound = this.#lines.shift();
    this.#waits = true;
    if (sound) this.#says = { sound, at: 0 };
    else if (this.#script.hangsUp) this.hangUp();
  }
}
