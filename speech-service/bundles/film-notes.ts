import { readdir } from 'node:fs/promises';
import * as v from 'valibot';
import { sentLine } from '#shared/wire/dub-line.ts';
import { timings } from '#shared/wire/dubbing.ts';
import { fieldsOf, isRecord } from '#shared/utils/parse-record.ts';
import type { Dub } from '../dubbing/dubs.ts';
import { SLOWEST_PICTURE } from '../dubbing/fit-line.ts';
import { readLines } from '../dubbing/line.ts';
import type { Track, TrackLine } from '../dubbing/track.ts';
import { readVoice } from '../speech/voice.ts';
import type { KeptTerm } from '../translation/glossary.ts';
import { CLIP, clipFile } from './names.ts';

/**
 * What lies beside a film that is being dubbed: its words, terms, voices and tracks. Of a note from somebody else only what is
 * known here is taken; `undefined` for one that is none.
 */
interface Note {
  name: RegExp;
  read: (value: unknown) => unknown;
}

const LONGEST_S = 24 * 3600;

const isWithin = (value: unknown, low: number, high: number): value is number =>
  typeof value === 'number' && value >= low && value <= high;
const isTime = (value: unknown) => isWithin(value, 0, LONGEST_S);
const isText = (value: unknown) => typeof value === 'string';
const isCount = (value: unknown) => isWithin(value, 0, Number.MAX_SAFE_INTEGER);
const isStretch = (value: unknown) => isRecord(value) && isTime(value['start']) && isTime(value['end']);

const TRACK_LINE: { [Field in keyof TrackLine]-?: (value: unknown) => boolean } = {
  id: isText,
  start: isTime,
  end: isTime,
  text: isText,
  original: isText,
  cue: isText,
  gain: (value) => isWithin(value, 0, 100),
  hash: isText,
  slot: isTime,
  clip: (value) => typeof value === 'string' && CLIP.test(value),
  words: isStretch,
  volume: (value) => isWithin(value, 0, 100),
  natural: isTime,
  stretch: (value) => isWithin(value, 1, SLOWEST_PICTURE),
  room: isTime,
  turn: isCount,
  order: isCount,
};
const NEEDED = ['id', 'start', 'end', 'text', 'gain', 'hash'] as const satisfies (keyof TrackLine)[];

function readTrackLine(value: unknown): TrackLine | undefined {
  const given = fieldsOf(value);
  const fields = Object.entries(TRACK_LINE).filter(([name]) => given[name] !== undefined && given[name] !== null);
  const isSound =
    NEEDED.every((name) => given[name] !== undefined) && fields.every(([name, fits]) => fits(given[name]));
  return isSound
    ? (Object.fromEntries(fields.map(([name]) => [name, given[name]])) as unknown as TrackLine)
    : undefined;
}

function readTrackNote(value: unknown): Track | undefined {
  const { code, language, timing, lines } = fieldsOf(value);
  if (!isText(code) || !isText(language) || !Array.isArray(lines)) return undefined;
  const known = timings.find((one) => one === timing);
  const read = lines.map(readTrackLine);
  return known && read.every((line) => line !== undefined)
    ? { code: code as string, language: language as string, timing: known, lines: read }
    : undefined;
}

const recordWith = (value: unknown, fits: (one: unknown) => boolean) =>
  isRecord(value) && Object.values(value).every(fits) ? value : undefined;

function linesOf(value: unknown) {
  const { success, output } = v.safeParse(v.array(sentLine), value);
  return success ? readLines(output) : undefined;
}

function readTranscript(value: unknown) {
  const { speakers, final } = fieldsOf(value);
  const { segments, cast_sources: sources, source_lang: language } = fieldsOf(final);
  const lines = linesOf(segments);
  const cast = recordWith(sources ?? {}, (one) => isText(fieldsOf(one)['profile_id']));
  if (!lines || !cast || !isText(language)) return undefined;
  return {
    ...(isCount(speakers) && { speakers }),
    final: { type: 'final', segments: lines, cast_sources: cast, source_lang: language },
  };
}

const isCue = (value: unknown) => {
  const { format, source, settings } = fieldsOf(value);
  return isText(format) && isText(source) && isText(settings);
};

/** A speaker who could not be heard well enough has an empty voice. */
const isSpeaker = (code: unknown) => code === '' || (typeof code === 'string' && readVoice(code) !== undefined);

function readTerm(value: unknown): KeptTerm | undefined {
  const { id, source, target, note, auto, target_lang: code } = fieldsOf(value);
  return [id, source, target, note].every(isText)
    ? ({
        id,
        source,
        target,
        note,
        ...(auto === true && { auto }),
        ...(isText(code) && { target_lang: code }),
      } as KeptTerm)
    : undefined;
}

function readGlossary(value: unknown) {
  const terms = Array.isArray(value) ? value.map(readTerm) : [undefined];
  return terms.includes(undefined) ? undefined : terms;
}

const NOTES: readonly Note[] = [
  { name: /^track-[A-Za-z][\w-]{0,30}\.json$/, read: readTrackNote },
  { name: /^lines(-[A-Za-z][\w-]{0,30})?\.json$/, read: linesOf },
  { name: /^transcript\.json$/, read: readTranscript },
  { name: /^originals\.json$/, read: (value) => recordWith(value, isText) },
  { name: /^cast\.json$/, read: (value) => recordWith(value, isSpeaker) },
  { name: /^cues\.json$/, read: (value) => recordWith(value, isCue) },
  { name: /^glossary\.json$/, read: readGlossary },
];

export type FilmNotes = Record<string, unknown>;

const readNote = (name: string, value: unknown) => NOTES.find((note) => note.name.test(name))?.read(value);

/** All that can't be made of the film again, without what nobody could read. */
export async function packNotes(dub: Dub): Promise<FilmNotes> {
  const names = (await readdir(dub.folder)).filter((name) => NOTES.some((note) => note.name.test(name)));
  const notes = names.map((name) => {
    try {
      return [name, withoutLostClips(dub, readNote(name, dub.read(name)))] as const;
    } catch {
      return [name, undefined] as const;
    }
  });
  return Object.fromEntries(notes.filter(([, value]) => value !== undefined));
}

/** A line whose sound is gone is spoken anew. */
function withoutLostClips(dub: Dub, note: unknown) {
  const { lines } = fieldsOf(note);
  if (!Array.isArray(lines)) return note;
  const kept = (lines as TrackLine[]).map(({ clip, ...line }) =>
    clip && dub.has(clipFile(clip)) ? { ...line, clip } : line,
  );
  return { ...fieldsOf(note), lines: kept };
}

/** Nothing when one of them is unknown or unsound. */
export function readNotes(given: unknown): FilmNotes | undefined {
  if (!isRecord(given)) return undefined;
  const notes = Object.entries(given).map(([name, value]) => [name, readNote(name, value)] as const);
  return notes.every(([, value]) => value !== undefined) ? Object.fromEntries(notes) : undefined;
}

/** The sounds that its tracks are made of. */
export const clipsOf = (notes: FilmNotes): string[] => [
  ...new Set(
    Object.entries(notes)
      .filter(([name]) => name.startsWith('track-'))
      .flatMap(([, track]) => (track as Track).lines.flatMap(({ clip }) => clip ?? [])),
  ),
];
