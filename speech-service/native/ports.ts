import type { Turn } from '../hearing/who-speaks.ts';

/** What an engine can do, whichever it is. */

/** Mono, from -1 to 1. */
export interface Sound {
  samples: Float32Array;
  sampleRate: number;
}

export interface Said {
  /** In seconds. */
  start: number;
  end: number;
  text: string;
  /** From 0 to 1. */
  sure?: number | undefined;
}

export interface Heard {
  /** By its code, where the engine finds it out. */
  language?: string | undefined;
  /** None where nobody speaks, or nothing is understood. */
  lines: (Said & { words?: Said[] })[];
}

export interface Listener {
  /** `sound` has at most `LONGEST_S` seconds. */
  listen(sound: Sound, wish: { language?: string | undefined }): Promise<Heard>;
  /**
   * Only where the engine understands while somebody still speaks: one sentence, up to the pause after it. `isKnown`: who was
   * followed last was understood.
   */
  follow?(isKnown?: boolean): Following;
}

/** A piece of a WAV file. */
export interface Extract {
  path: string;
  start: number;
  end: number;
}

/** One in a process of its own, which also reads recordings by itself. */
export interface HiredListener extends Listener {
  listen(sound: Sound | Extract, wish: { language?: string | undefined }): Promise<Heard>;
}

export interface Following {
  /** Gives the words so far, if it believes in them. */
  hear(more: Sound): Promise<string>;
  end(): Promise<Heard>;
}

export interface Utterance {
  text: string;
  /** By its code. */
  language: string;
  /** One of the engine's own, by its number, or a recording of somebody's. */
  voice: number | Sound;
  speed: number;
  seed: number;
  steps?: number | undefined;
}

export interface Speaker {
  speak(utterance: Utterance): Promise<Sound>;
  /** How high each of its own voices speaks, in hertz. */
  pitches?(): Promise<number[]>;
}

/** One in a process of its own, which also reads recordings by itself. */
export interface HiredSpeaker {
  speak(utterance: Omit<Utterance, 'voice'> & { voice: number | Extract }): Promise<Sound>;
  pitches(): Promise<readonly number[]>;
}

export interface ToldApart {
  turns: Turn[];
  /** For each speaker's voice a direction, by which it is known again in other pieces. */
  voices: Float32Array[];
}

export interface Diariser {
  tellApart(sound: Sound): Promise<ToldApart>;
}

/** One in a process of its own, which reads recordings by itself. */
export interface HiredDiariser {
  tellApart(extract: Extract): Promise<ToldApart>;
}

/** What the file of each engine exports. */
export type Open<Port> = (files: Record<string, string>, threads: number) => Promise<Port>;

/** Some engines hear no more than half a minute at a time. */
export const LONGEST_S = 28;
