import { joinSound } from './line-sound.ts';

/** Of a voice on the phone nothing more is needed than its pitch and its lowest resonance, which costs a sixteenth. */
const STEP = 4;
/** The newest part of what is heard, in samples at the rate of the line. */
const HEARD = 2800;
/** Unrelated voices stay below, also when they speak equally high. */
const SAME = 0.7;

function coarse(sound: Int16Array): Float32Array {
  const result = new Float32Array(Math.floor(sound.length / STEP));
  for (let i = 0; i < result.length; i++) {
    for (let j = 0; j < STEP; j++) result[i]! += sound[i * STEP + j]! / STEP;
  }
  return result;
}

/** Whether what is heard is what was said, come back over the other phone: then nobody interrupts. */
export function isOwnVoice(heard: Int16Array, said: Int16Array): boolean {
  // Its first sounds come after a silence, and its last before one.
  const silence = new Int16Array(HEARD);
  const whole = coarse(joinSound([silence, said, silence]));
  const recent = heard.subarray(-HEARD);
  // The coarse moments of both may lie half a step apart.
  return contains(whole, coarse(recent)) || contains(whole, coarse(recent.subarray(STEP / 2)));
}

function contains(whole: Float32Array, part: Float32Array): boolean {
  const energyOf = (sound: Float32Array) => sound.reduce((sum, value) => sum + value * value, 0);
  const wanted = energyOf(part);
  let energy = energyOf(whole.subarray(0, part.length));
  for (let at = 0; at + part.length <= whole.length; at++) {
    let likeness = 0;
    for (let i = 0; i < part.length; i++) likeness += part[i]! * whole[at + i]!;
    if (likeness > 0 && likeness > SAME * Math.sqrt(wanted * energy)) return true;
    energy += (whole[at + part.length] ?? 0) ** 2 - whole[at]! ** 2;
  }
  return false;
}
