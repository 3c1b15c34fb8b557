import { setTimeout as wait } from 'node:timers/promises';
import { clamp } from '#shared/utils/clamp.ts';
import { inOrder } from '#shared/utils/in-order.ts';
import { unlessAborted } from '#shared/utils/unless-aborted.ts';
import { replaceWhole } from '#node/files/replace-whole.ts';
import type { PauseFill } from '#shared/wire/pause-fill.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { pauseOf, roomOf } from '../sound/room-tone.ts';
import type { Stretch } from './script.ts';
import type { Line } from './speak-line.ts';
import { lengthNote, TEXT_NOTE, VOICE_NOTE } from '../sound/take-notes.ts';
import { writeVoice } from './voice.ts';
import { writeWavPieces } from '../sound/wav-pieces.ts';

/** Speaks one stretch; gives its samples. */
export type SayLine = (line: Line, signal: AbortSignal) => Promise<Uint8Array<ArrayBuffer>>;

export interface Recital extends Line {
  /** The text in stretches, as they are spoken. */
  script: readonly Stretch[];
  pauseFill: PauseFill;
  /** The sound must last exactly this long. */
  seconds?: number | undefined;
  secondsPerCharacter: number;
  /** So many stretches are spoken at a time. */
  atOnce: number;
}

/** What the end of a sound may lose to its wanted length: that much is the silence after the last word. */
const MOST_CUT = 1.1;
/** An hour of silence comes in pieces, too. */
const SILENCE_BYTES = 2 ** 20;

export type Hear = (samples: Uint8Array) => unknown;
/** Also learns what the file says of itself, for one in another format. */
export type HearTake = (samples: Uint8Array, notes: Record<string, string>) => unknown;

/**
 * Speaks a script into a WAV file, stretch by stretch; gives its length in seconds. Who wants to hear the stretches as they
 * come can't have a certain length.
 */
export function recite(sayLine: SayLine, recital: Recital, path: string, signal: AbortSignal, hear?: HearTake) {
  const { bits, seconds, text, voice } = recital;
  const frame = bits / 8;
  const notes = { [TEXT_NOTE]: text, [VOICE_NOTE]: writeVoice(voice) };
  return replaceWhole(path, async (draft) => {
    const speed = seconds ? await speedFor(sayLine, recital, seconds, signal) : recital.speed;
    const wanted = seconds ? Math.round(seconds * OUTPUT_RATE) * frame : Infinity;
    let spoken = 0;
    const length = () => (seconds ? wanted : spoken) / frame / OUTPUT_RATE;
    await writeWavPieces(draft, { sampleRate: OUTPUT_RATE, bits, notes }, async (add) => {
      await perform(sayLine, { ...recital, speed }, signal, async (samples) => {
        await add(samples.subarray(0, Math.max(0, wanted - spoken)));
        spoken += samples.length;
        await hear?.(samples, notes);
      });
      Object.assign(notes, lengthNote(length()));
      if (!seconds) return;
      if (spoken > wanted * MOST_CUT)
        throw new Refusal(422, say('This text cannot be spoken in so short a time. Give it more time, or none'));
      for (let left = wanted - spoken; left > 0; left -= SILENCE_BYTES)
        await add(new Uint8Array(Math.min(left, SILENCE_BYTES)));
    });
    signal.throwIfAborted();
    return length();
  });
}

/** At which a script lasts about so long. */
async function speedFor(sayLine: SayLine, recital: Recital, seconds: number, signal: AbortSignal) {
  let length = 0;
  // Refinement does not change the length.
  const draft = { ...recital, craft: { ...recital.craft, steps: 0 } };
  await perform(sayLine, draft, signal, (samples) => (length += samples.length));
  const spoken = length / (recital.bits / 8) / OUTPUT_RATE;
  const isNear = Math.abs(spoken - seconds) <= 0.02 * seconds;
  return isNear ? recital.speed : clamp((recital.speed * spoken) / seconds, 0.45, 2.6);
}

/** Speaks stretch by stretch; a cancelled recital stops before the next one. */
export async function perform(
  sayLine: SayLine,
  { script, pauseFill, secondsPerCharacter, atOnce, ...recital }: Recital,
  signal: AbortSignal,
  hear: Hear,
) {
  const { bits } = recital;
  const speakStretch = async ([i, { words: text, pause }]: [number, Stretch]) => {
    signal.throwIfAborted();
    const craft = { ...recital.craft, seed: recital.craft.seed + i };
    const samples = text ? await unlessAborted(sayLine({ ...recital, text, craft }, signal), signal) : new Uint8Array();
    return { text, pause, samples, seed: craft.seed };
  };
  for await (const { text, pause, samples, seed } of inOrder(script.entries(), atOnce, speakStretch)) {
    if (secondsPerCharacter > 0) await wait(secondsPerCharacter * text.length * 1000, undefined, { signal });
    signal.throwIfAborted();
    await hear(samples);
    if (pause > 0) await hear(pauseOf(pause, bits, pauseFill === 'room_tone' ? roomOf(samples, bits) : 0, seed));
  }
}
