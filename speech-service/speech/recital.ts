import { open } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';
import type { PauseFill } from '#shared/wire/pause-fill.ts';
import { WAV_HEADER_SIZE } from '#shared/utils/wav-header.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { replaceWhole } from '../state/draft.ts';
import { OUTPUT_RATE } from './rates.ts';
import { pauseOf, roomOf } from './room-tone.ts';
import type { Stretch } from './script.ts';
import type { Line } from './speak-line.ts';
import { clamp, TEXT_NOTE, VOICE_NOTE, writeVoice } from './voice.ts';
import { type Bits, formatOf, wavFrame } from './wav.ts';

type Workshop = Service['workshop'];

export interface Recital extends Line {
  /** The text in stretches, as they are spoken. */
  script: readonly Stretch[];
  pauseFill: PauseFill;
  /** The sound must last exactly this long. */
  seconds?: number | undefined;
  secondsPerCharacter: number;
}

/** What the end of a sound may lose to its wanted length: that much is the silence after the last word. */
const MOST_CUT = 1.1;

export type Hear = (samples: Uint8Array) => unknown;

/**
 * Speaks a script into a WAV file, stretch by stretch; gives its length in seconds. Who wants to hear the stretches as they
 * come can't have a certain length.
 */
export function recite(workshop: Workshop, recital: Recital, path: string, signal: AbortSignal, hear?: Hear) {
  const { bits, seconds } = recital;
  return replaceWhole(path, async (draft) => {
    // Only the length counts in a first attempt, and refinement does not change it.
    const attempt = seconds ? { ...recital, craft: { ...recital.craft, steps: 0 } } : recital;
    let spoken = await render(workshop, attempt, draft, signal, hear);
    if (seconds) {
      const pace = clamp((recital.speed * spoken) / seconds, 0.45, 2.6);
      const near = Math.abs(spoken - seconds) <= 0.02 * seconds;
      spoken = await render(workshop, near ? recital : { ...recital, speed: pace }, draft, signal);
      if (spoken > seconds * MOST_CUT)
        throw new Refusal(422, 'This text cannot be spoken in so short a time. Give it more time, or none');
      if (spoken !== seconds) spoken = await fit(draft, bits, seconds);
    }
    await finish(draft, recital, spoken);
    signal.throwIfAborted();
    return spoken;
  });
}

/** Speaks stretch by stretch; a cancelled recital stops before the next one. */
export async function perform(
  workshop: Workshop,
  { script, pauseFill, secondsPerCharacter, ...recital }: Recital,
  signal: AbortSignal,
  hear: Hear,
) {
  const { bits } = recital;
  for (const [i, { words: text, pause }] of script.entries()) {
    signal.throwIfAborted();
    const craft = { ...recital.craft, seed: recital.craft.seed + i };
    const samples = text
      ? await whileWanted(workshop.run('speak', { ...recital, text, craft }), signal)
      : new Uint8Array();
    if (secondsPerCharacter > 0) await wait(secondsPerCharacter * text.length * 1000, undefined, { signal });
    signal.throwIfAborted();
    await hear(samples);
    if (pause > 0) await hear(pauseOf(pause, bits, pauseFill === 'room_tone' ? roomOf(samples, bits) : 0, craft.seed));
  }
}

/** Lets go of work as soon as nobody waits for it any more; the rest of it goes unheard. */
async function whileWanted<T>(work: Promise<T>, signal: AbortSignal): Promise<T> {
  let letGo = () => {};
  const unwanted = new Promise<never>((_, reject) => {
    letGo = () => reject(signal.reason);
    signal.addEventListener('abort', letGo, { once: true });
  });
  try {
    return await Promise.race([work, unwanted]);
  } finally {
    signal.removeEventListener('abort', letGo);
  }
}

async function render(workshop: Workshop, recital: Recital, path: string, signal: AbortSignal, hear?: Hear) {
  const file = await open(path, 'w');
  let length = 0;
  try {
    await perform(workshop, recital, signal, async (samples) => {
      await file.write(samples, 0, samples.length, WAV_HEADER_SIZE + length);
      length += samples.length;
      await hear?.(samples);
    });
  } finally {
    await file.close();
  }
  return length / (recital.bits / 8) / OUTPUT_RATE;
}

/** Silence at the end of a sound that is too short; a longer one ends early. */
async function fit(path: string, bits: Bits, seconds: number) {
  const samples = Math.round(seconds * OUTPUT_RATE);
  const file = await open(path, 'r+');
  await file.truncate(WAV_HEADER_SIZE + samples * (bits / 8));
  await file.close();
  return samples / OUTPUT_RATE;
}

async function finish(path: string, { bits, text, voice }: Recital, seconds: number) {
  const length = Math.round(seconds * OUTPUT_RATE) * (bits / 8);
  const { header, tail } = wavFrame(formatOf(bits, OUTPUT_RATE), length, {
    [TEXT_NOTE]: text,
    [VOICE_NOTE]: writeVoice(voice),
  });
  const file = await open(path, 'r+');
  try {
    await file.write(header, 0, header.length, 0);
    await file.write(tail, 0, tail.length, WAV_HEADER_SIZE + length);
  } finally {
    await file.close();
  }
}
