import { resample } from '#shared/utils/resample.ts';
import { polish } from './polish.ts';
import { randomFrom } from '../sound/random.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { type Craft, refine } from './refinement.ts';
import { inVoice } from './reshape.ts';
import { speakStretch, type Stretch } from './speak-stretch.ts';
import { addBackground, amplify, drift, evenGain } from '../sound/sound.ts';
import type { Voice } from './voice.ts';
import { type Bits, writeSamples } from '../sound/wav.ts';

interface Raw {
  samples: Float32Array;
  sampleRate: number;
  /** How high somebody speaks there whose voice is to become that of the line. */
  hertz?: number | undefined;
}

export interface Line extends Omit<Stretch, 'seed'> {
  /** What a model has spoken already. Without it the built-in voice speaks. */
  raw?: Raw;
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
  const refined = raw ? fromModel(raw, voice) : await speakRefined(line, random);
  const output = craft.polish ? polish(refined, OUTPUT_RATE) : refined;
  if (!craft.denoise) addBackground(output, Math.max(voice.noise ?? QUIET_ROOM_DB, QUIET_ROOM_DB), random);
  amplify(output, mastered ? volume * evenGain(output) : volume);
  return new Uint8Array(writeSamples(output, bits).buffer);
}

function fromModel({ samples, sampleRate, hertz }: Raw, voice: Voice) {
  const spoken = resample(samples, sampleRate, OUTPUT_RATE);
  return hertz ? inVoice(spoken, { hertz, longTract: false }, voice) : spoken;
}

async function speakRefined(line: Line, random: () => number) {
  const { voice, lift, craft } = line;
  const { samples, ...timbre } = await speakStretch({
    ...line,
    voice: { ...voice, pitch: voice.pitch + lift },
    seed: craft.seed,
  });
  const moved = drift(samples, OUTPUT_RATE, (craft.order / 10) * DRIFT, random);
  return refine(moved, timbre, craft);
}
