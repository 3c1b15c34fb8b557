import { writeFile } from 'node:fs/promises';
import { gainsTowards } from './colour.ts';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { clamp } from '#shared/utils/clamp.ts';
import { resample } from '#shared/utils/resample.ts';
import { shift } from '../sound/shift.ts';
import { amplify, evenGain, speechLevel } from '../sound/sound.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { describeSpeaker, type Speaker } from './speaker.ts';
import { BINS, Spectrogram } from '../sound/spectrogram.ts';
import { rangeOf, registerOf, type Voice } from './voice.ts';
import { formatOf, wavFrame, writeSamples } from '../sound/wav.ts';

/** The rate that the colours of a voice are measured at. */
const RATE = 24_000;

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
    const output = inVoice(recorded, speaker, voice);
    amplify(output, evenGain(output, background ? speechLevel(recorded) : undefined));
    const data = writeSamples(output, 16);
    const { header, tail } = wavFrame(formatOf(16, RATE), data.length);
    await replaceWhole(to, (draft) => writeFile(draft, Buffer.concat([header, data, tail])));
    return output.length / RATE;
  });

/** A woman's mouth has to grow further than the registers lie apart before one hears a man's. */
const GROWTH = 1.5;

/** The same words in another voice. `speaker` is who says them. */
export function inVoice(samples: Float32Array, speaker: Pick<Speaker, 'hertz' | 'longTract'>, voice: Voice) {
  const wanted = rangeOf(voice);
  const resonance = wanted.resonance / registerOf(speaker).resonance;
  const shifted = shift(samples, {
    pitch: speaker.hertz > 0 ? clamp(wanted.hertz / speaker.hertz, 0.5, 2) : 1,
    resonance: clamp(resonance < 1 ? resonance ** GROWTH : resonance, 0.75, 1.35),
  });
  return voice.colour ? colourLike(shifted, voice.colour) : shifted;
}

const takeOut = (samples: Float32Array, background: string) =>
  SoundFile.open(background, (sound) => {
    for (const [i, sample] of resample(sound.read(), sound.sampleRate, RATE).entries()) samples[i]! -= sample;
  });

function colourLike(samples: Float32Array, colour: readonly number[]) {
  const sound = new Spectrogram(samples);
  const gains = gainsTowards(sound, colour);
  for (let at = 0; at < sound.real.length; at++) {
    sound.real[at]! *= gains[at % BINS]!;
    sound.imaginary[at]! *= gains[at % BINS]!;
  }
  sound.synthesise();
  return sound.samples;
}
