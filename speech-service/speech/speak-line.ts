import { polish } from './polish.ts';
import { randomFrom } from './random.ts';
import { OUTPUT_RATE } from './rates.ts';
import { type Craft, refine } from './refinement.ts';
import { resample } from '#shared/utils/resample.ts';
import { addBackground, amplify, drift, evenGain } from './sound.ts';
import { synthesize } from './synthesizer.ts';
import type { Voice } from './voice.ts';
import { type Bits, writeSamples } from './wav.ts';

export interface Line {
  /** What a model has spoken already. Without it the built-in voice speaks. */
  raw?: { samples: Float32Array; sampleRate: number };
  text: string;
  language: string;
  voice: Voice;
  speed: number;
  /** What the model adds to the pitch of any voice. */
  lift: number;
  /** 1 leaves the loudness as it is. */
  volume: number;
  mastered: boolean;
  bits: Bits;
  craft: Craft;
}

/** The most that pace and pitch may drift. */
const DRIFT = 0.05;
/** What "remove noise" takes away where no recording told of more. */
const QUIET_ROOM_DB = -45;

export async function speakLine(line: Line): Promise<Uint8Array<ArrayBuffer>> {
  const { voice, volume, mastered, bits, craft, raw } = line;
  const random = randomFrom(craft.seed);
  const refined = raw ? resample(raw.samples, raw.sampleRate, OUTPUT_RATE) : await speakRefined(line, random);
  const output = craft.polish ? polish(refined, OUTPUT_RATE) : refined;
  if (!craft.denoise) addBackground(output, Math.max(voice.noise ?? QUIET_ROOM_DB, QUIET_ROOM_DB), random);
  amplify(output, mastered ? volume * evenGain(output) : volume);
  return new Uint8Array(writeSamples(output, bits).buffer);
}

async function speakRefined({ text, language, voice, speed, lift, craft }: Line, random: () => number) {
  const { samples, sampleRate } = await synthesize(
    text,
    voice.accent ?? language,
    { ...voice, pitch: voice.pitch + lift },
    speed,
    craft.seed,
  );
  const moved = drift(resample(samples, sampleRate, OUTPUT_RATE), OUTPUT_RATE, (craft.order / 10) * DRIFT, random);
  return refine(moved, voice, craft);
}
