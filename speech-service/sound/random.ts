import { createHash } from 'node:crypto';
import { MAX_SEED } from '#shared/utils/voice-attributes.ts';

/** Numbers from 0 to 1 that follow from a seed: the same seed gives the same take. */
export function randomFrom(seed: number) {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** What has a name always gets the same. */
export const seedOf = (name: string) => createHash('sha256').update(name).digest().readUInt32LE() % MAX_SEED;
