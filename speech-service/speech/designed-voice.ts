/*
 * Makes voices from details or descriptions, and changes those that exist. Designing looks up base
 * values by age, gender and pitch, then varies them with random numbers drawn from a seed, so the
 * order of the draws is part of what a seed means. A designed voice is changed by designing it
 * again with its old seed, while a cloned one keeps its body and gets only another accent, pitch
 * or whisper.
 */
import { clamp } from '#shared/utils/clamp.ts';
import {
  applyVdState,
  mergeDescribedAttrs,
  type VdStates,
  type VoiceCategory,
} from '#shared/utils/voice-attributes.ts';
import { type Body, isHuman, readBody, writeBody } from './body.ts';
import { readDescription } from './description.ts';
import { randomFrom } from '../sound/random.ts';
import type { Voice } from './voice.ts';

const ACCENTS: Record<string, string> = {
  'american accent': 'en-us',
  'british accent': 'en-gb-x-rp',
  'australian accent': 'en-x-au',
  'canadian accent': 'en-x-ca',
  'indian accent': 'en-x-in',
  'chinese accent': 'en-x-zh',
  'korean accent': 'en-x-ko',
  'japanese accent': 'en-x-ja',
  'portuguese accent': 'en-x-pt',
  'russian accent': 'en-x-ru',
  河南话: 'cmn-x-hen',
  陕西话: 'cmn-x-sha',
  四川话: 'cmn-x-sic',
  贵州话: 'cmn-x-gui',
  云南话: 'cmn-x-yun',
  桂林话: 'cmn-x-gln',
  济南话: 'cmn-x-jin',
  石家庄话: 'cmn-x-shi',
  甘肃话: 'cmn-x-gan',
  宁夏话: 'cmn-x-nin',
  青岛话: 'cmn-x-qin',
  东北话: 'cmn-x-don',
};
/**
 * An English accent goes before a Chinese dialect; with neither in the table the result is
 * undefined and callers leave the accent out or keep the old one.
 */
const accentOf = ({ EnglishAccent, ChineseDialect }: VdStates) => ACCENTS[EnglishAccent] ?? ACCENTS[ChineseDialect];

/** How much higher than usual somebody speaks, and how far that is on the synthesizer's own scale. */
const PITCHES: Record<string, { times: number; steps: number }> = {
  'very low pitch': { times: 0.72, steps: -30 },
  'low pitch': { times: 0.85, steps: -15 },
  'moderate pitch': { times: 1, steps: 0 },
  'high pitch': { times: 1.2, steps: 15 },
  'very high pitch': { times: 1.42, steps: 30 },
};
/**
 * Reached by a girl with a very high pitch: 280 * 1.42 is about 398 before the spread.
 */
const HIGHEST_HZ = 380;

/**
 * Base values for one age. A missing roughness counts as 0 and a missing tremble as 2.
 */
interface Age {
  male: Pick<Body, 'hertz' | 'resonance'>;
  female: Pick<Body, 'hertz' | 'resonance'>;
  pace: number;
  roughness?: number;
  tremble?: number;
}

const GROWN: Age = { male: { hertz: 108, resonance: 100 }, female: { hertz: 198, resonance: 117 }, pace: 1 };
const AGES: Record<string, Age> = {
  child: { male: { hertz: 258, resonance: 128 }, female: { hertz: 280, resonance: 131 }, pace: 1.04 },
  teenager: { male: { hertz: 138, resonance: 108 }, female: { hertz: 220, resonance: 121 }, pace: 1.1 },
  'young adult': { male: { hertz: 114, resonance: 102 }, female: { hertz: 206, resonance: 118 }, pace: 1.05 },
  'middle-aged': {
    male: { hertz: 104, resonance: 98 },
    female: { hertz: 188, resonance: 115 },
    pace: 0.97,
    roughness: 1,
  },
  elderly: {
    male: { hertz: 118, resonance: 96 },
    female: { hertz: 174, resonance: 112 },
    pace: 0.82,
    roughness: 4,
    tremble: 12,
  },
};

/** A voice with these details; the seed chooses among all that fit them. */
export function designVoice(details: Partial<VdStates>, seed: number): Voice {
  const attrs = mergeDescribedAttrs(details);
  const random = randomFrom(seed);
  // A draw of 0.75 lies halfway to the upper end: 198 with a spread of 0.1 becomes 207.9.
  const around = (middle: number, spread: number) => middle * (1 + (random() * 2 - 1) * spread);
  // Drawn even when the gender is given, so that naming it doesn't shift the later draws for the
  // same seed.
  const lot = random() < 0.5 ? 'female' : 'male';
  const gender = attrs.Gender === 'Auto' ? lot : (attrs.Gender as 'female' | 'male');
  const { pace, roughness = 0, tremble = 2, ...heads } = AGES[attrs.Age] ?? GROWN;
  const { hertz, resonance } = heads[gender];
  const pitch = PITCHES[attrs.Pitch];
  // The draws follow the order of these properties: hertz, resonance, grain, and the pace
  // afterwards. Swapping them would change the voice of every seed. A named pitch, even a moderate
  // one, narrows the spread from 10 to 3 percent.
  const variant = writeBody({
    hertz: Math.min(HIGHEST_HZ, around(hertz * (pitch?.times ?? 1), pitch ? 0.03 : 0.1)),
    resonance: around(resonance, 0.03),
    roughness,
    tremble,
    whispers: attrs.Style === 'whisper',
    grain: Math.floor(random() * 4096),
  });
  const accent = accentOf(attrs);
  return { variant, pitch: 50, rate: Number(around(pace, 0.04).toFixed(2)), ...(accent && { accent }) };
}

/** The same from a description, in tags or in plain words. */
export const describedVoice = async (instruct: string, seed: number): Promise<Voice> =>
  designVoice((await readDescription(instruct)).attrs, seed);

/** Whether a voice from elsewhere could have been made here. Any other may hardly speak, or not at all. */
export function isSpeakable({ variant, accent }: Voice): boolean {
  // A variant in which no body is found passes this half of the test; the accent must still be one
  // from the table.
  const body = readBody(variant);
  return (!body || isHuman(body)) && (!accent || Object.values(ACCENTS).includes(accent));
}

/** A designed voice with some of its details changed; nothing when the wish changes none. */
export async function redesign(
  saved: { instruct: string | null; seed: number | null },
  wish: string,
): Promise<Voice | undefined> {
  const { attrs: before } = await readDescription(saved.instruct ?? '');
  const { attrs } = await readDescription(wish);
  const wished = Object.entries(attrs) as [VoiceCategory, string][];
  // A detail the wish leaves at Auto, or one the voice already has, is no change.
  const changes = wished.filter(([category, value]) => value !== 'Auto' && value !== before[category]);
  if (changes.length === 0) return undefined;
  const details = changes.reduce((attrs, [category, value]) => applyVdState(attrs, category, value).vdStates, before);
  // With the old seed the draws stay the same. Turning an elderly woman into a young adult moves
  // the base from 174 to 206 hertz, with the same relative deviation.
  return designVoice(details, saved.seed ?? 0);
}

/** A cloned voice that speaks in another manner. */
export async function restyle(voice: Voice, instruct: string): Promise<Voice> {
  const { attrs } = await readDescription(instruct);
  const accent = accentOf(attrs) ?? voice.accent;
  // Works on the synthesizer's scale, not in hertz: 80 with a very high pitch would be 110 and
  // ends at 99.
  const pitch = clamp(voice.pitch + (PITCHES[attrs.Pitch]?.steps ?? 0), 0, 99);
  const variant = attrs.Style === 'whisper' ? whispering(voice.variant) : voice.variant;
  return { ...voice, variant, pitch, ...(accent && { accent }) };
}

/**
 * A variant with a body keeps all its other traits; one without is replaced by a whispering
 * variant, chosen by whether its name starts with "f".
 */
function whispering(variant: string) {
  const body = readBody(variant);
  if (body) return writeBody({ ...body, whispers: true });
  return variant.startsWith('f') ? 'whisperf' : 'whisper';
}
