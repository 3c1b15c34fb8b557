import { readdir } from 'node:fs/promises';
import * as v from 'valibot';
import { growing, ifSound, soundList, usually } from '#shared/utils/stored.ts';
import { timings } from '#shared/wire/dubbing.ts';
import { asText } from '#shared/wire/fields.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import type { Dub, DubFile } from './dubs.ts';
import { StretchedTime } from './stretched-time.ts';

/** One spoken line of a track. */
export const trackLine = growing({
  id: asText,
  start: v.number(),
  end: v.number(),
  text: usually(v.string(), ''),
  original: ifSound(v.string()),
  /** The imported subtitle whose words it still has. */
  cue: ifSound(v.string()),
  gain: usually(v.number(), 1),
  /** Of all that was wished for when it was spoken. */
  hash: usually(v.string(), ''),
  /** How much time it had then. */
  slot: ifSound(v.number()),
  /** Its sound, by the name in the folder of clips; a line without words has none. */
  clip: ifSound(v.string()),
  /** Where in the clip its words are. */
  words: ifSound(v.object({ start: v.number(), end: v.number() })),
  volume: ifSound(v.number()),
  /** How long it takes at its own pace. */
  natural: ifSound(v.number()),
  /** How much longer the picture lasts meanwhile. */
  stretch: ifSound(v.number()),
  /** The pause behind it that it may use. */
  room: ifSound(v.number()),
  /** How often its speaking was asked for again, and by which order last. */
  turn: ifSound(v.number()),
  order: ifSound(v.number()),
});
export type TrackLine = v.InferOutput<typeof trackLine>;

/** The speech of a film in one language. */
export const track = growing({
  code: v.string(),
  language: usually(v.string(), ''),
  timing: usually(v.picklist(timings), 'strict_slot'),
  /** English is spoken with the voices of recorded people, as it is since they are there. */
  recorded: ifSound(v.boolean()),
  lines: soundList(trackLine),
});
export type Track = v.InferOutput<typeof track>;

const TRACK = /^track-[\w-]+\.json$/;
const CODE = /^[A-Za-z][\w-]{0,30}$/;

export function requireCode(code: string): string {
  if (!CODE.test(code)) throw new Refusal(422, say('This is not the code of a language'));
  return code;
}

export const trackFile = (code: string): DubFile<Track> => ({ name: `track-${requireCode(code)}.json`, form: track });

export const readTrack = (dub: Dub, code: string) => dub.read(trackFile(code));

/** Of every language that was ever spoken. */
export const readTracks = async (dub: Dub): Promise<Track[]> =>
  (await readdir(dub.folder)).flatMap((name) => (TRACK.test(name) ? (dub.read({ name, form: track }) ?? []) : []));

export function requireTrack(dub: Dub, code: string): Track {
  const track = readTrack(dub, code);
  if (!track) throw new Refusal(404, say('There is no dub in this language yet'));
  return track;
}

export const timeOf = (track: Track | undefined) =>
  new StretchedTime((track?.lines ?? []).map(({ start, end, stretch = 1 }) => ({ start, end, stretch })));
