import { clamp } from '#shared/utils/clamp.ts';
import { readBody } from './body.ts';
import type { Speaker } from './speaker.ts';

/** How a voice sounds. Saved with every voice and every take, so that both keep their sound. */
export interface Voice {
  /** The synthesizer's voice variant, such as "f3", or the code of a designed one. */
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

/** Each with its own pitch and the place of its resonances, in per cent of a man's. */
const REGISTERS = { m: { variant: 'm3', hertz: 107, resonance: 98 }, f: { variant: 'f2', hertz: 195, resonance: 112 } };
/** So many of the synthesizer's steps double the pitch. */
const OCTAVE = 70;
const HIGHEST = 99;

export const registerOf = ({ hertz, longTract }: Pick<Speaker, 'hertz' | 'longTract'>) =>
  REGISTERS[hertz <= 150 || longTract ? 'm' : 'f'];

/** How high a voice speaks, and where its resonances lie. */
export function rangeOf({ variant, pitch }: Voice) {
  const { hertz, resonance } =
    readBody(variant) ?? REGISTERS[/^(f|whisperf|steph|linda|anika|belinda)/.test(variant) ? 'f' : 'm'];
  return { hertz: hertz * 2 ** ((pitch - 50) / OCTAVE), resonance };
}

/** A voice near a recording, in its register, pitch and timbre. */
export function clonedVoice(speaker: Speaker): Voice {
  const { hertz, colour, noise } = speaker;
  const pitchIn = (register: { hertz: number }) =>
    hertz > 0 ? Math.round(50 + Math.log2(hertz / register.hertz) * OCTAVE) : 50;
  const own = registerOf(speaker);
  // A man can speak higher than his register reaches.
  const register = pitchIn(own) > HIGHEST ? REGISTERS.f : own;
  return { variant: register.variant, pitch: clamp(pitchIn(register), 5, HIGHEST), rate: 1, colour, noise };
}

export const writeVoice = ({ variant, pitch, rate, accent = '', colour, noise }: Voice) =>
  [variant, pitch, rate, accent, ...(colour ? [colour.join(','), noise ?? ''] : [])].join('/');

/** One code for a voice at whatever pace it speaks. */
export function codeAtAnyPace(code: string): string {
  const voice = readVoice(code);
  return voice ? writeVoice({ ...voice, rate: 1 }) : code;
}

const VOICE =
  /^([\w-]{1,20})\/(\d{1,2})\/([\d.]{1,6})\/([a-z-]{0,12})(?:\/(-?\d{1,2}(?:,-?\d{1,2}){5}(?:(?:,-?\d{1,2}){18})?)\/(-?\d{1,3})?)?$/;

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
