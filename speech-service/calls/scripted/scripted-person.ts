import { LINE_RATE } from '../../sound/rates.ts';

/** So long a person waits before they answer, at any speed. */
const MANNERS_S = 1.2;
/** So long they have listened before they cut in. */
const CUT_IN_S = 0.8;

interface Habits {
  /** After how many things that they have heard they speak first. */
  hears: number;
  /** So long they wait for an answer before they go on by themselves, at any speed. */
  waitsS: number;
  /** They say the first of it into the second thing that they hear. */
  interrupts: boolean;
  /** So much faster than life time passes on the line. */
  speed: number;
}

/** Somebody at a phone who has a few things to say, and says them as people do. */
export class ScriptedPerson {
  /** It is their turn, and all is said. */
  isDone = false;
  readonly #habits: Habits;
  /** What they have yet to say. */
  readonly #lines: Int16Array[];
  #says: { sound: Int16Array; at: number } | undefined;
  /** How many things they have heard the beginning of, and for how long they have heard nothing, or the last of them. */
  #things = 0;
  #quietS = 0;
  #heardS = 0;
  /** Nobody has answered them yet. */
  #waits = false;

  constructor(lines: readonly Int16Array[], habits: Habits) {
    this.#lines = [...lines];
    this.#habits = habits;
  }

  /** They know by now what the last thing is about. */
  get hasListened() {
    return this.#heardS > CUT_IN_S;
  }

  /** Something new is said to them. */
  beginToHear() {
    this.#things++;
    this.#heardS = 0;
    this.#waits = false;
  }

  /** Lets time pass in which they hear something for `heard` samples. Gives what they say meanwhile. */
  pass(length: number, heard: number): Int16Array {
    this.#heardS += heard / LINE_RATE;
    this.#quietS = heard > 0 ? 0 : this.#quietS + length / LINE_RATE / this.#habits.speed;
    if (!this.#says && this.#isTheirTurn()) this.#speak();
    const sound = new Int16Array(length);
    if (!this.#says) return sound;
    const { sound: line, at } = this.#says;
    sound.set(line.subarray(at, at + length));
    this.#says.at += length;
    this.#quietS = 0;
    if (this.#says.at >= line.length) this.#says = undefined;
    return sound;
  }

  #isTheirTurn() {
    const { hears, interrupts, waitsS } = this.#habits;
    if (this.#things < hears || (interrupts && this.#things < 2)) return false;
    const cutsIn = interrupts && !this.#waits && this.#things === 2 && this.hasListened;
    return cutsIn || this.#quietS >= (this.#waits ? waitsS : MANNERS_S);
  }

  #speak() {
    const sound = this.#lines.shift();
    this.#waits = true;
    if (sound) this.#says = { sound, at: 0 };
    else this.isDone = true;
  }
}
