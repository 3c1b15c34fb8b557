import { randomFrom } from './random.ts';
import { OUTPUT_RATE } from './rates.ts';
import { type Bits, formatOf, readSamples, writeSamples } from './wav.ts';

const FRAME = OUTPUT_RATE / 50;
/** The moments between words are among the quietest of any speech. */
const QUIET_SHARE = 0.05;
/** No room is quieter, and where narrations are sold none may be louder. */
const [QUIETEST, LOUDEST] = [0.0004, 0.0009];

/** How loud the room is behind recorded speech. */
export function roomOf(speech: Uint8Array, bits: Bits): number {
  const samples = readSamples(speech, formatOf(bits, OUTPUT_RATE));
  const levels: number[] = [];
  for (let at = 0; at + FRAME <= samples.length; at += FRAME) {
    let energy = 0;
    for (let i = at; i < at + FRAME; i++) energy += samples[i]! ** 2;
    levels.push(Math.sqrt(energy / FRAME));
  }
  const quiet = levels.sort((a, b) => a - b)[Math.floor(levels.length * QUIET_SHARE)] ?? 0;
  return Math.min(LOUDEST, Math.max(QUIETEST, quiet));
}

/** What is heard while nobody speaks: the room, or nothing at all where `room` is 0. */
export function pauseOf(milliseconds: number, bits: Bits, room: number, seed: number): Uint8Array {
  const samples = new Float32Array(Math.round((milliseconds / 1000) * OUTPUT_RATE));
  if (room > 0) {
    const random = randomFrom(seed);
    let rumble = 0;
    for (let i = 0; i < samples.length; i++) {
      rumble = 0.9 * rumble + (random() * 2 - 1);
      samples[i] = rumble * room * EVEN;
    }
  }
  return writeSamples(samples, bits);
}

/** Brings such a rumble to a level of 1. */
const EVEN = Math.sqrt(3 * (1 - 0.9 ** 2));
