import { readdir } from 'node:fs/promises';
import * as v from 'valibot';
import { timings } from '#shared/wire/dubbing.ts';
import { optional } from '#shared/wire/fields.ts';
import { Refusal } from '../refusal.ts';
import type { Dub, DubFile } from './dubs.ts';
import { StretchedTime } from './stretched-time.ts';

/** One spoken line of a track. */
export const trackLine = v.object({
  id: v.string(),
  start: v.number(),
  end: v.number(),
  text: v.string(),
  original: optional(v.string()),
  /** The imported subtitle whose words it still has. */
  cue: optional(v.string()),
  gain: v.number(),
  /** Of all that was wished for when it was spoken. */
  hash: v.string(),
  /** How much time it had then. */
  slot: optional(v.number()),
  /** Its sound, by the name in the folder of clips; a line without words has none. */
  clip: optional(v.string()),
  /** Where in the clip its words are. */
  words: optional(v.object({ start: v.number(), end: v.number() })),
  volume: optional(v.number()),
  /** How long it takes at its own pace. */
  natural: optional(v.number()),
  /** How much longer the picture lasts meanwhile. */
  stretch: optional(v.number()),
  /** The pause behind it that it may use. */
  room: optional(v.number()),
  /** How often its speaking was asked for again, and by which order last. */
  turn: optional(v.number()),
  order: optional(v.number()),
});
export type TrackLine = v.InferOutput<typeof trackLine>;

/** The speech of a film in one language. */
export const track = v.object({
  code: v.string(),
  language: v.string(),
  timing: v.picklist(timings),
  lines: v.array(trackLine),
});
export type Track = v.InferOutput<typeof track>;

const TRACK = /^track-[\w-]+\.json$/;
const CODE = /^[A-Za-z][\w-]{0,30}$/;

export function requireCode(code: string): string {
  if (!CODE.test(code)) throw new Refusal(422, 'This is not the code of a language');
  return code;
}

export const trackFile = (code: string): DubFile<Track> => ({ name: `track-${requireCode(code)}.json`, form: track });

export const readTrack = (dub: Dub, code: string) => dub.read(trackFile(code));

/** Of every language that was ever spoken. */
export const readTracks = async (dub: Dub): Promise<Track[]> =>
  (await readdir(dub.folder)).flatMap((name) => (TRACK.test(name) ? (dub.read({ name, form: track }) ?? []) : []));

export function requireTrack(dub: Dub, code: string): Track {
  const track = readTrack(dub, code);
  if (!track) throw new Refusal(404, 'There is no dub in this language yet');
  return track;
}

export const timeOf = (track: Track | undefined) =>
  new StretchedTime((track?.lines ?? []).map(({ start, end, stretch = 1 }) => ({ start, end, stretch })));
