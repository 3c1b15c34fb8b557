import { rm, writeFile } from 'node:fs/promises';
import { replaceWhole } from '#node/files/replace-whole.ts';
import * as v from 'valibot';
import { soundValues } from '#shared/utils/stored.ts';
import { withoutRespellings } from '../pronunciation/dictionary.ts';
import { keptCue } from './cue-lines.ts';
import type { Dub, DubFile } from './dubs.ts';
import { keptLines } from './line.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { requireCode, requireTrack, timeOf, type TrackLine } from './track.ts';
import { shortCaptions } from './short-captions.ts';
import type { StretchedTime } from './stretched-time.ts';
import { type Caption, writeVtt } from './write-subtitles.ts';

export const CUES = { name: 'cues.json', form: soundValues(keptCue) };
/** What is said in the film, by the name of the line. */
const ORIGINALS = { name: 'originals.json', form: soundValues(v.string()) };
export const ORIGINAL = 'original';

/** The page's lines in a language, as they were last edited. */
const linesFile = (code: string): DubFile<readonly DubSegment[]> => ({
  name: code === ORIGINAL ? 'lines.json' : `lines-${requireCode(code)}.json`,
  form: keptLines,
});

/** Requests for speech carry the translation alone; what it was translated from is remembered here. */
export const noteOriginals = (dub: Dub, lines: readonly { id: string; text: string }[]) =>
  dub
    .file(ORIGINALS)
    .change((known) =>
      lines.every(({ id, text }) => known[id] === text)
        ? known
        : { ...known, ...Object.fromEntries(lines.map(({ id, text }) => [id, text])) },
    );

export async function keepLines(dub: Dub, code: string, lines: readonly DubSegment[]) {
  await dub.write(linesFile(code), lines);
  await noteOriginals(
    dub,
    lines.map(({ id, text, text_original: original }) => ({ id, text: original || text })),
  );
}

/** Captions with their language, as a film of this service brings them along. */
const OWN_CAPTIONS = /^WEBVTT\nLanguage: ([a-z-]{2,12})\n/;
export const ownCaptions = (language: string, captions: readonly Caption[]): string =>
  writeVtt(captions).replace('WEBVTT\n', `WEBVTT\nLanguage: ${language}\n`);

export async function keepOwnCaptions(dub: Dub, lyrics: string) {
  const language = OWN_CAPTIONS.exec(lyrics)?.[1];
  if (!language || dub.facts.captions) return;
  const file = 'film.own.vtt';
  await replaceWhole(dub.pathOf(file), (draft) => writeFile(draft, lyrics));
  await dub.note({ captions: { file, language } });
}

/** Once they are spoken, the track has them. */
export const forgetLines = (dub: Dub, code: string) => rm(dub.pathOf(linesFile(code).name), { force: true });

/** The lines of a track to be read, as they come in a picture of that time: as edited, or else as spoken. */
export function captionsOf(dub: Dub, code: string, both: boolean, time?: StretchedTime): Caption[] {
  const track = code === ORIGINAL ? undefined : requireTrack(dub, code);
  const spoken = track?.lines ?? [];
  return shortCaptions(readable(dub, dub.read(linesFile(code)) ?? spoken, time ?? timeOf(track), both, spoken));
}

/** When each line has been said. Speech may go on after the time that its line has in the film. */
export function speechEnds(
  lines: readonly Pick<DubSegment, 'id' | 'start' | 'end'>[],
  spoken: readonly Pick<TrackLine, 'id' | 'words'>[],
  clock: StretchedTime,
): number[] {
  const words = new Map(spoken.map((line) => [line.id, line.words]));
  const begins = lines.map(({ start }) => clock.at(start));
  const inOrder = [...new Set(begins)].toSorted((one, other) => one - other);
  const following = new Map(inOrder.map((begin, at) => [begin, inOrder[at + 1] ?? Infinity]));
  return lines.map(({ id, end }, at) => {
    const begin = begins[at]!;
    const { start: from = 0, end: to = 0 } = words.get(id) ?? {};
    // What is said next is read next.
    return Math.max(clock.at(end), Math.min(begin + to - from, following.get(begin)!));
  });
}

export function readable(
  dub: Dub,
  lines: readonly (DubSegment | TrackLine)[],
  clock: StretchedTime,
  both: boolean,
  spoken: readonly TrackLine[],
) {
  const originals = dub.read(ORIGINALS) ?? {};
  const cues = dub.read(CUES) ?? {};
  const ends = speechEnds(lines, spoken, clock);
  return lines.map((line, at): Caption => {
    const { id, text } = line;
    const cue = 'cue' in line ? (line.cue as string) : (line as DubSegment).cue_source_id;
    const original = originals[id];
    return {
      start: clock.at(line.start),
      end: ends[at]!,
      text: withoutRespellings(text),
      cue: cue ? cues[cue] : undefined,
      original: both && original !== text ? original : undefined,
    };
  });
}
