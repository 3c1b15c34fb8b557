import { readdir } from 'node:fs/promises';
import type { TimingStrategy } from '#shared/wire/dubbing.ts';
import { Refusal } from '../refusal.ts';
import type { Stretch } from '../speech/detector.ts';
import type { Dub } from './dubs.ts';
import { StretchedTime } from './stretched-time.ts';

/** One spoken line of a track. */
export interface TrackLine extends Stretch {
  id: string;
  text: string;
  original?: string;
  /** The imported subtitle whose words it still has. */
  cue?: string;
  gain: number;
  /** Of all that was wished for when it was spoken. */
  hash: string;
  /** How much time it had then. */
  slot?: number;
  /** Its sound, by the name in the folder of clips; a line without words has none. */
  clip?: string;
  /** Where in the clip its words are. */
  words?: Stretch;
  volume?: number;
  /** How long it takes at its own pace. */
  natural?: number;
  /** How much longer the picture lasts meanwhile. */
  stretch?: number;
  /** The pause behind it that it may use. */
  room?: number;
  /** How often its speaking was asked for again, and by which order last. */
  turn?: number;
  order?: number | undefined;
}

/** The speech of a film in one language. */
export interface Track {
  code: string;
  language: string;
  timing: TimingStrategy;
  lines: TrackLine[];
}

const TRACK = /^track-[\w-]+\.json$/;
const CODE = /^[A-Za-z][\w-]{0,30}$/;

export function requireCode(code: string): string {
  if (!CODE.test(code)) throw new Refusal(422, 'This is not the code of a language');
  return code;
}

export const trackFile = (code: string) => `track-${requireCode(code)}.json`;

export const readTrack = (dub: Dub, code: string) => dub.read<Track>(trackFile(code));

/** Of every language that was ever spoken. */
export const readTracks = async (dub: Dub): Promise<Track[]> =>
  (await readdir(dub.folder)).flatMap((name) => (TRACK.test(name) ? (dub.read<Track>(name) ?? []) : []));

export function requireTrack(dub: Dub, code: string): Track {
  const track = readTrack(dub, code);
  if (!track) throw new Refusal(404, 'There is no dub in this language yet');
  return track;
}

export const timeOf = (track: Track | undefined) =>
  new StretchedTime((track?.lines ?? []).map(({ start, end, stretch = 1 }) => ({ start, end, stretch })));
