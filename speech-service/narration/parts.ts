import { requireEngine } from '../engines/catalogue.ts';
import { soundOf, speakerFor } from '../engines/voice-model.ts';
import type { Service } from '../service.ts';
import { findLanguage } from '../speech/languages.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { digest } from '../state/digest.ts';
import type { Line, Order } from './order.ts';

/** Another number where the same order sounds different than before. */
const SOUND_VERSION = 1;
/** Some minutes of speech. */
const PART_CHARACTERS = 10_000;

/** What of an order can be heard. */
export type Sound = Omit<Order, 'type' | 'title' | 'binding' | 'made'>;

/** A stretch of a chapter that is kept as soon as it is spoken. */
export interface Part {
  /** Follows from everything that can be heard in it, so that nothing is spoken twice. */
  file: string;
  /** What the sound of its words follows from besides the lines. Pauses are no part of it. */
  manner: readonly unknown[];
  language: string;
  lines: readonly Line[];
  characters: number;
  /** The last one of its chapter. */
  ends: boolean;
}

/** The parts of each chapter. */
export function partsOf(service: Service, sound: Sound): Part[][] {
  const { engine, voices, craft, trimmed, pauseFill, recorded, chapters } = sound;
  const speaker = requireEngine(engine);
  const common = [SOUND_VERSION, engine, soundOf(service, speaker), craft];
  // What is silent keeps the names that it had before pauses could be anything else.
  const between = pauseFill === 'room_tone' ? [trimmed, pauseFill] : [trimmed];
  return chapters.map(({ language, lines }) => {
    // The built-in voice speaks while the model is gone.
    const model = speakerFor(service, speaker, language);
    const voice = model ? [model.id] : recorded && isEnglish(language) ? ['recorded'] : [];
    const manner = [...common, ...voice];
    return cut(lines).map((piece, at, { length }) => {
      const ends = at === length - 1;
      const heard = piece.map(({ voice, ...line }) => [voices[voice], line]);
      const characters = piece.reduce((sum, { text }) => sum + text.length, 0);
      const file = `${digest([[...common, ...between, ...voice], language, ends, heard])}.wav`;
      return { file, manner, language, lines: piece, characters, ends };
    });
  });
}

const isEnglish = (language: string) => findLanguage(language)?.code.startsWith('en') === true;

/** A book of which an earlier version has spoken a part goes on in the voices that it has there; any other gets new ones. */
export function withVoices<T extends Sound>(service: Service, sound: T): T {
  const speaker = requireEngine(sound.engine);
  const isBegun = partsOf(service, sound)
    .flat()
    .filter(({ language }) => isEnglish(language) && !speakerFor(service, speaker, language))
    .some(({ file }) => service.library.chapters.has(file));
  return isBegun ? sound : { ...sound, recorded: true };
}

function cut(lines: readonly Line[]): Line[][] {
  const pieces: Line[][] = [[]];
  let characters = 0;
  for (const line of lines) {
    const before = pieces.at(-1)!.at(-1);
    if (characters >= PART_CHARACTERS && !before?.flows) {
      pieces.push([]);
      characters = 0;
    }
    pieces.at(-1)!.push(line);
    characters += line.text.length;
  }
  return pieces;
}

/** In samples. */
export const lengthOfPart = async (path: string): Promise<number> =>
  Math.round(((await SoundFile.open(path, ({ seconds }) => seconds)) ?? 0) * OUTPUT_RATE);

export const milliseconds = (samples: number): number => Math.round((samples / OUTPUT_RATE) * 1000);
