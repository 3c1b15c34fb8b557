import type { Speaker } from './speaker.ts';

/** How a voice sounds. Saved with every voice and every take, so that both keep their sound. */
export interface Voice {
  /** The synthesizer's voice variant, such as "f3". */
  variant: string;
  /** 0 to 99; 50 is the variant's own pitch. */
  pitch: number;
  /** 1 is the usual speed. */
  rate: number;
  /** The regional voice of a language, such as "en-gb". */
  accent?: string | undefined;
  /** The strength of its ranges in decibels, as a recording had them. */
  colour?: readonly number[] | undefined;
  /** The background of that recording against the voice, in decibels. */
  noise?: number | undefined;
}

const FEMALE = ['f2', 'f3', 'f4', 'f5', 'steph', 'linda', 'anika', 'belinda'];
const MALE = ['m1', 'm2', 'm3', 'm4', 'm7', 'max', 'michael', 'rob'];

const pick = (list: readonly string[], seed: number) => list[Math.abs(Math.trunc(seed)) % list.length] ?? 'm3';

const ACCENTS: Record<string, string> = { 'american accent': 'en-us', 'british accent': 'en-gb-x-rp' };
const PITCHES: Record<string, number> = {
  'very low pitch': -30,
  'low pitch': -15,
  'high pitch': 15,
  'very high pitch': 30,
};

const wordsOf = (instruct: string) =>
  new Set(
    instruct
      .toLowerCase()
      .split(/[,，]/)
      .map((word) => word.trim()),
  );

/** A cloned voice that speaks in another manner. */
export function restyle(voice: Voice, instruct: string): Voice {
  const words = wordsOf(instruct);
  const styled = { ...voice };
  for (const word of words) {
    styled.pitch = clamp(styled.pitch + (PITCHES[word] ?? 0), 0, 99);
    styled.accent = ACCENTS[word] ?? styled.accent;
  }
  if (words.has('whisper')) styled.variant = FEMALE.includes(voice.variant) ? 'whisperf' : 'whisper';
  return styled;
}

/** A voice from design words; the seed chooses among the voices that fit them. */
export function designVoice(instruct: string, seed: number): Voice {
  const words = wordsOf(instruct);
  const female = words.has('female') || (!words.has('male') && Math.abs(seed) % 2 === 1);
  const has = (list: Record<string, unknown>) => Object.keys(list).find((word) => words.has(word));
  let pitch = 50 + (PITCHES[has(PITCHES) ?? ''] ?? 0);
  let rate = 1;
  if (words.has('child')) pitch += 25;
  if (words.has('teenager')) pitch += 12;
  if (words.has('elderly')) {
    pitch -= 8;
    rate = 0.85;
  }
  const accent = ACCENTS[has(ACCENTS) ?? ''];
  const variant = words.has('whisper')
    ? female
      ? 'whisperf'
      : 'whisper'
    : pick(female ? FEMALE : MALE, Math.floor(seed / 2));
  return { variant, pitch: clamp(pitch, 0, 99), rate, ...(accent && { accent }) };
}

/** A voice near a recording, in its register, pitch and timbre. */
export function clonedVoice({ hertz, longTract, colour, noise }: Speaker): Voice {
  const male = hertz <= 150 || longTract;
  // Each variant's own pitch.
  const [variant, usual] = male ? (['m3', 107] as const) : (['f2', 195] as const);
  const pitch = hertz > 0 ? 50 + Math.log2(hertz / usual) * 70 : 50;
  return { variant, pitch: Math.round(clamp(pitch, 5, 95)), rate: 1, colour, noise };
}

/** The names under which a take carries its own text and voice. */
export const TEXT_NOTE = 'ICMT';
export const VOICE_NOTE = 'IKEY';

export const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

export const writeVoice = ({ variant, pitch, rate, accent = '', colour, noise }: Voice) =>
  [variant, pitch, rate, accent, ...(colour ? [colour.join(','), noise ?? ''] : [])].join('/');

const VOICE =
  /^([\w-]{1,20})\/(\d{1,2})\/([\d.]{1,6})\/([a-z-]{0,12})(?:\/(-?\d{1,2}(?:,-?\d{1,2}){5})\/(-?\d{1,3})?)?$/;

export function readVoice(code: string): Voice | undefined {
  const [, variant, pitch, rate, accent, colour, noise] = VOICE.exec(code) ?? [];
  if (!variant || !(Number(rate) > 0)) return undefined;
  return {
    variant,
    pitch: Number(pitch),
    rate: clamp(Number(rate), 0.3, 3),
    ...(accent && { accent }),
    ...(colour && { colour: colour.split(',').map(Number) }),
    ...(noise && { noise: Number(noise) }),
  };
}
