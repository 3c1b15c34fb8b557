import { resample } from '#shared/utils/resample.ts';
import { readBody } from '../body.ts';
import { accentedWords } from './english-accent.ts';
import { flite } from '../flite.ts';
import { readyForEnglish } from './english-text.ts';
import { randomFrom } from '../../sound/random.ts';
import { OUTPUT_RATE } from '../../sound/rates.ts';
import { shift } from '../../sound/shift.ts';
import { drift } from '../../sound/sound.ts';
import { rangeOf, type Voice } from '../voice.ts';
import { whisper } from '../whisper.ts';

/** Somebody whose recorded voice English is spoken with, as it was measured once: single sentences tell too little. */
interface Person {
  name: string;
  /** Where the melody lies. None where it can be laid anywhere before it is spoken, which sounds better than afterwards. */
  hertz?: number;
  /** The place of the resonances, in per cent of a man's. */
  resonance: number;
  /** How much longer than by itself everything lasts, for a usual pace. */
  stretch: number;
  /** How strong each range of the voice is, in decibels. */
  colour: readonly number[];
  /** How much louder the hisses above these ranges shall be than they were recorded, in decibels. */
  hisses: number;
}

const WOMAN: Person = {
  name: 'slt',
  resonance: 114,
  stretch: 1.04,
  colour: [21, 10, 2, -9, -11, -14],
  hisses: 0,
};
const MAN: Person = {
  name: 'rms',
  hertz: 102.4,
  resonance: 99,
  stretch: 0.93,
  colour: [19, 11, -6, -8, -11, -5],
  hisses: -6,
};
/** Between a man's mouth and a woman's. */
const MIDDLE = 106;

/** How far the melody goes up and down, as a share of its middle. By itself it is rather flat. */
const LIVELINESS = 0.25;
/** How far the pitch of a trembling voice goes for each step of it, and how fast; the same for a rough one. */
const [TREMBLE, TREMBLE_HZ] = [0.0025, [4, 5, 7]];
const [ROUGHNESS, ROUGHNESS_HZ] = [0.004, [19, 29, 41]];
const CHARACTER_DB = 3;
/** So near to the wanted pitch nobody hears a difference. */
const SAME_PITCH = 0.02;

/** Speaks English in a voice near the wanted one; nothing if no word of the text is English. */
export async function speakEnglish(text: string, voice: Voice, speed: number) {
  const ready = readyForEnglish(text);
  if (!ready) return undefined;
  const accented = await accentedWords(ready.text, voice.accent ?? '');
  const wanted = rangeOf(voice);
  const person = wanted.resonance < MIDDLE ? MAN : WOMAN;
  // Played faster, a voice comes from a smaller head; what that does to pace and pitch is taken back in advance.
  const size = wanted.resonance / person.resonance;
  const hertz = wanted.hertz / size;
  const { samples, sampleRate } = await flite({
    text: ready.text,
    lexicon: { ...accented, ...ready.lexicon },
    voice: person.name,
    features: {
      duration_stretch: (person.stretch * size) / (voice.rate * speed),
      ...(!person.hertz && { int_f0_target_mean: hertz, int_f0_target_stddev: hertz * LIVELINESS }),
    },
  });
  const spoken = resample(samples, sampleRate * size, OUTPUT_RATE);
  const pitch = person.hertz ? hertz / person.hertz : 1;
  const tuned = Math.abs(pitch - 1) > SAME_PITCH ? shift(spoken, { pitch, resonance: 1 }) : spoken;
  const body = readBody(voice.variant);
  const { hisses } = person;
  if (!body) return { samples: isWhispering(voice) ? whisper(tuned) : tuned, colour: voice.colour, hisses };
  const random = randomFrom(body.grain);
  const trembling = drift(tuned, OUTPUT_RATE, body.tremble * TREMBLE, random, TREMBLE_HZ);
  const rough = drift(trembling, OUTPUT_RATE, body.roughness * ROUGHNESS, random, ROUGHNESS_HZ);
  return {
    samples: isWhispering(voice) ? whisper(rough) : rough,
    // No two designed voices sound alike.
    colour: voice.colour ?? person.colour.map((level) => level + (random() * 2 - 1) * CHARACTER_DB),
    hisses,
  };
}

const isWhispering = ({ variant }: Voice) => readBody(variant)?.whispers ?? variant.startsWith('whisper');
