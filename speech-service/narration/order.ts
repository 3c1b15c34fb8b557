import type { Craft } from '../speech/refinement.ts';
import type { BindingWish, BookDetails } from '#shared/wire/book-wish.ts';
import type { PauseFill } from '#shared/wire/pause-fill.ts';

/** A stretch of text in one voice, and the silence after it. */
export interface Line {
  /** Empty in a silence. */
  text: string;
  /** Its place in the order's list of voices. */
  voice: number;
  speed: number;
  /** Weights of the eight moods. */
  moods?: readonly number[] | undefined;
  seed: number;
  /** In milliseconds. */
  pause: number;
  /** The next line goes on in the same breath. */
  flows?: true;
}

export interface Chapter {
  title: string;
  language: string;
  lines: readonly Line[];
}

export type Loudness = NonNullable<BindingWish['loudness']>;

export interface Binding {
  format: NonNullable<BindingWish['format']>;
  loudness: Loudness;
  details: BookDetails;
  cover: string | undefined;
}

/** A whole book with all that its sound follows from, so that it can go on after the service has ended. */
export interface Order {
  type: 'story' | 'audiobook';
  title: string;
  engine: string;
  voices: readonly string[];
  craft: Partial<Craft>;
  /** Whether the silence around each line is cut off. */
  trimmed: boolean;
  /** Silence in an order that an earlier version has left. */
  pauseFill?: PauseFill;
  /** English is spoken with the voices of recorded people, which an order of an earlier version doesn't know. */
  recorded?: true;
  chapters: readonly Chapter[];
  binding: Binding;
  /** What people want to know of it later. Nothing that is heard follows from this. */
  made?: { speakers: readonly { id: string; name: string }[]; options: Readonly<Record<string, unknown>> };
}
