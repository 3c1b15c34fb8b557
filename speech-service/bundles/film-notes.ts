import { readdir } from 'node:fs/promises';
import * as v from 'valibot';
import { readJson } from '#node/files/read-json.ts';
import { areSoundLines } from '#shared/wire/dub-line.ts';
import { timings } from '#shared/wire/dubbing.ts';
import { optional } from '#shared/wire/fields.ts';
import { ifSound, readAs, usually } from '#shared/utils/stored.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import { keptCue } from '../dubbing/cue-lines.ts';
import type { Dub } from '../dubbing/dubs.ts';
import { SLOWEST_PICTURE } from '../dubbing/fit-line.ts';
import { readLines } from '../dubbing/line.ts';
import type { Track, TrackLine } from '../dubbing/track.ts';
import { readVoice } from '../speech/voice.ts';
import { keptTerm } from '../translation/glossary.ts';
import { CLIP, clipFile } from './names.ts';

const LONGEST_S = 24 * 3600;

const within = (low: number, high: number) => v.pipe(v.number(), v.minValue(low), v.maxValue(high));
const time = within(0, LONGEST_S);
const count = within(0, Number.MAX_SAFE_INTEGER);

/** All that is kept of a track goes along: without a part of it the dub would be spoken otherwise from then on. */
type Complete<Kept> = Record<keyof Kept, v.GenericSchema>;

const trackNote = v.object({
  code: v.string(),
  language: v.string(),
  timing: v.picklist(timings),
  recorded: optional(v.boolean()),
  lines: v.array(
    v.object({
      id: v.string(),
      start: time,
      end: time,
      text: v.string(),
      original: optional(v.string()),
      cue: optional(v.string()),
      gain: within(0, 100),
      hash: v.string(),
      slot: optional(time),
      clip: optional(v.pipe(v.string(), v.regex(CLIP))),
      words: optional(v.object({ start: time, end: time })),
      volume: optional(within(0, 100)),
      natural: optional(time),
      stretch: optional(within(1, SLOWEST_PICTURE)),
      room: optional(time),
      turn: optional(count),
      order: optional(count),
    } satisfies Complete<TrackLine>),
  ),
} satisfies Complete<Track>) satisfies v.GenericSchema<unknown, Track>;

const lines = v.pipe(
  v.custom<Record<string, unknown>[]>(areSoundLines),
  v.transform((sent) => readLines(sent)),
);

const transcript = v.object({
  speakers: ifSound(count),
  final: v.object({
    type: usually(v.literal('final'), 'final'),
    segments: lines,
    cast_sources: v.nullish(v.record(v.string(), v.object({ profile_id: v.string() })), {}),
    source_lang: v.string(),
    rough: v.optional(v.boolean()),
  }),
});

/** A speaker who could not be heard well enough has an empty voice. */
const speaker = v.pipe(
  v.string(),
  v.check((code) => code === '' || readVoice(code) !== undefined),
);

const term = v.object({ ...keptTerm.entries, auto: ifSound(v.literal(true)), target_lang: ifSound(v.string()) });

/**
 * What lies beside a film that is being dubbed: its words, terms, voices and tracks. Of a note from somebody else only what is
 * known here is taken.
 */
const NOTES: readonly { name: RegExp; form: v.GenericSchema }[] = [
  { name: /^track-[A-Za-z][\w-]{0,30}\.json$/, form: trackNote },
  { name: /^lines(-[A-Za-z][\w-]{0,30})?\.json$/, form: lines },
  { name: /^transcript\.json$/, form: transcript },
  { name: /^originals\.json$/, form: v.record(v.string(), v.string()) },
  { name: /^cast\.json$/, form: v.record(v.string(), speaker) },
  { name: /^cues\.json$/, form: v.record(v.string(), keptCue) },
  { name: /^glossary\.json$/, form: v.array(term) },
];

export type FilmNotes = Record<string, unknown>;

/** Undefined for a name that isn't known, and for what is no such note. */
function readNote(name: string, value: unknown): unknown {
  const note = NOTES.find((one) => one.name.test(name));
  return note && readAs(note.form, value);
}

/** All that can't be made of the film again, without what nobody could read. */
export async function packNotes(dub: Dub): Promise<FilmNotes> {
  const names = (await readdir(dub.folder)).filter((name) => NOTES.some((note) => note.name.test(name)));
  const notes = names.map((name) => {
    try {
      return [name, withoutLostClips(dub, readNote(name, readJson(dub.pathOf(name), v.unknown())))] as const;
    } catch {
      return [name, undefined] as const;
    }
  });
  return withoutGaps(Object.fromEntries(notes));
}

/** A line whose sound is gone is spoken anew. */
function withoutLostClips(dub: Dub, note: unknown) {
  if (!v.is(trackNote, note)) return note;
  const kept = (note as Track).lines.map(({ clip, ...line }) =>
    clip && dub.has(clipFile(clip)) ? { ...line, clip } : line,
  );
  return { ...note, lines: kept };
}

/** Nothing when one of them is unknown or unsound. */
export function readNotes(given: unknown): FilmNotes | undefined {
  if (!v.is(v.record(v.string(), v.unknown()), given)) return undefined;
  const notes = Object.entries(given).map(([name, value]) => [name, readNote(name, value)] as const);
  return notes.every(([, value]) => value !== undefined) ? Object.fromEntries(notes) : undefined;
}

/** The sounds that its tracks are made of. */
export const clipsOf = (notes: FilmNotes): string[] => [
  ...new Set(
    Object.entries(notes)
      .filter(([name]) => name.startsWith('track-'))
      .flatMap(([, note]) => (note as Track).lines.flatMap(({ clip }) => clip ?? [])),
  ),
];
