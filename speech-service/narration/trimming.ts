/** Quieter than any sound of a voice, in 16-bit samples. */
const QUIET = 160;
/** What a consonant may begin or end with below that. */
const MARGIN = 240;

/** 16-bit sound without the silence before or after it. */
export function trimmed(sound: Uint8Array, start: boolean, end: boolean): Uint8Array {
  const samples = new Int16Array(sound.buffer, sound.byteOffset, sound.length >> 1);
  const isHeard = (sample: number) => Math.abs(sample) > QUIET;
  const first = start ? samples.findIndex(isHeard) : 0;
  const last = end ? samples.findLastIndex(isHeard) : samples.length - 1;
  if (first < 0 || last < 0) return sound.subarray(0, 0);
  return sound.subarray(Math.max(0, first - (start ? MARGIN : 0)) * 2, Math.min(samples.length, last + 1 + MARGIN) * 2);
}
