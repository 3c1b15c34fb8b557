import { writeFile } from 'node:fs/promises';
import { coloursOf, gainsOf } from './colour.ts';
import { MOST_COLOUR_DB } from './refinement.ts';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { resample } from '#shared/utils/resample.ts';
import { amplify, evenGain, melodyOf, speechLevel } from './sound.ts';
import { SoundFile } from './sound-file.ts';
import { describeSpeaker } from './speaker.ts';
import { BINS, Spectrogram } from './spectrogram.ts';
import { clamp, rangeOf, registerOf, type Voice } from './voice.ts';
import { formatOf, wavFrame, writeSamples } from './wav.ts';

/** The rate that the colours of a voice are measured at. */
const RATE = 24_000;
const STEP_S = 0.01;
/** Where nothing is voiced, the sound is taken over in pieces of this length. */
const UNVOICED_S = 0.006;

interface Reshaping {
  from: string;
  to: string;
  voice: Voice;
  /** What sounds behind the speech. Without it the voice is alone in the result, and as loud as it was. */
  background?: string | undefined;
}

/** Lets a recording be heard in another voice. Words, pauses and melody stay its own. */
export const reshape = ({ from, to, voice, background }: Reshaping) =>
  SoundFile.open(from, async (sound) => {
    const recorded = resample(sound.read(), sound.sampleRate, RATE);
    if (background) await takeOut(recorded, background);
    const speaker = describeSpeaker(recorded, RATE);
    const wanted = rangeOf(voice);
    const shifted = shift(recorded, {
      pitch: speaker.hertz > 0 ? clamp(wanted.hertz / speaker.hertz, 0.5, 2) : 1,
      resonance: clamp(wanted.resonance / registerOf(speaker).resonance, 0.75, 1.35),
    });
    const output = voice.colour ? colourLike(shifted, voice.colour) : shifted;
    amplify(output, evenGain(output, background ? speechLevel(recorded) : undefined));
    const data = writeSamples(output, 16);
    const { header, tail } = wavFrame(formatOf(16, RATE), data.length);
    await replaceWhole(to, (draft) => writeFile(draft, Buffer.concat([header, data, tail])));
    return output.length / RATE;
  });

const takeOut = (samples: Float32Array, background: string) =>
  SoundFile.open(background, (sound) => {
    for (const [i, sample] of resample(sound.read(), sound.sampleRate, RATE).entries()) samples[i]! -= sample;
  });

/**
 * Cuts the sound into single swings of the voice and lays them out anew: their distance makes the pitch, the speed at
 * which each is read the place of its resonances.
 */
function shift(samples: Float32Array, { pitch, resonance }: { pitch: number; resonance: number }) {
  const melody = melodyOf(samples, RATE, STEP_S);
  const swings = findSwings(samples, melody);
  const output = new Float32Array(samples.length);
  let next = 0;
  for (let at = 0; at < samples.length;) {
    while (next + 1 < swings.length && Math.abs(swings[next + 1]!.at - at) <= Math.abs(swings[next]!.at - at)) next++;
    const swing = swings[next];
    if (!swing) break;
    const times = swing.voiced ? pitch : 1;
    const half = Math.floor(swing.length / resonance);
    // The closer they lie, the more of them add up.
    const weight = resonance / times;
    for (let i = -half; i <= half; i++) {
      const place = at + i;
      if (place < 0 || place >= output.length) continue;
      const source = swing.at + i * resonance;
      const before = Math.floor(source);
      const share = source - before;
      const sample = (samples[before] ?? 0) * (1 - share) + (samples[before + 1] ?? 0) * share;
      output[place]! += sample * weight * (0.5 + 0.5 * Math.cos((Math.PI * i) / (half + 1)));
    }
    at += Math.max(1, Math.round(swing.length / times));
  }
  return output;
}

interface Swing {
  at: number;
  length: number;
  voiced: boolean;
}

/** Each begins where the one before ended, at the strongest sample near there. */
function findSwings(samples: Float32Array, melody: Float64Array): Swing[] {
  const swings: Swing[] = [];
  for (let at = 0; at < samples.length;) {
    const hertz = melody[Math.floor(at / RATE / STEP_S)] ?? 0;
    const voiced = hertz > 0;
    const length = Math.round(voiced ? RATE / hertz : UNVOICED_S * RATE);
    if (voiced)
      at = strongest(samples, Math.max((swings.at(-1)?.at ?? -1) + 1, at - (length >> 2)), at + (length >> 2));
    swings.push({ at, length, voiced });
    at += length;
  }
  return swings;
}

function strongest(samples: Float32Array, from: number, to: number) {
  let best = from;
  for (let at = from; at < Math.min(to, samples.length); at++) if (samples[at]! > samples[best]!) best = at;
  return best;
}

function colourLike(samples: Float32Array, colour: readonly number[]) {
  const sound = new Spectrogram(samples);
  const gains = gainsOf(
    coloursOf(sound).map((level, range) => clamp((colour[range] ?? level) - level, -MOST_COLOUR_DB, MOST_COLOUR_DB)),
  );
  for (let at = 0; at < sound.real.length; at++) {
    sound.real[at]! *= gains[at % BINS]!;
    sound.imaginary[at]! *= gains[at % BINS]!;
  }
  sound.synthesise();
  return sound.samples;
}
