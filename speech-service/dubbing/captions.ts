import type { KeptCue } from './cue-lines.ts';
import type { Dub } from './dubs.ts';
import type { Line } from './line.ts';
import { requireTrack, timeOf } from './track.ts';
import type { StretchedTime } from './stretched-time.ts';
import type { Caption } from './write-subtitles.ts';

export const CUES = 'cues.json';
/** The page's lines, before there is a dub. */
const LINES = 'lines.json';
/** What is said in the film, by the name of the line. */
const ORIGINALS = 'originals.json';
export const ORIGINAL = 'original';

/** Requests for speech carry the translation alone; what it was translated from is remembered here. */
export async function noteOriginals(dub: Dub, lines: readonly { id: string; text: string }[]) {
  const known = dub.read<Record<string, string>>(ORIGINALS) ?? {};
  if (lines.every(({ id, text }) => known[id] === text)) return;
  await dub.write(ORIGINALS, { ...known, ...Object.fromEntries(lines.map(({ id, text }) => [id, text])) });
}

export async function keepLines(dub: Dub, lines: readonly Line[]) {
  await dub.write(LINES, lines);
  await noteOriginals(
    dub,
    lines.map(({ id, text, text_original: original }) => ({ id, text: original || text })),
  );
}

/** The lines of a track to be read, as they come in a picture of that time. */
export function captionsOf(dub: Dub, code: string, both: boolean, time?: StretchedTime): Caption[] {
  const originals = dub.read<Record<string, string>>(ORIGINALS) ?? {};
  const cues = dub.read<Record<string, KeptCue>>(CUES) ?? {};
  const isOriginal = code === ORIGINAL;
  const track = isOriginal ? undefined : requireTrack(dub, code);
  const clock = time ?? timeOf(track);
  const lines = track?.lines ?? dub.read<Line[]>(LINES) ?? [];
  return lines.map((line) => {
    const { id, text } = line;
    const cue = 'cue' in line ? (line.cue as string) : (line as Line).cue_source_id;
    const original = originals[id];
    return {
      start: clock.at(line.start),
      end: clock.at(line.end),
      text,
      cue: cue ? cues[cue] : undefined,
      original: both && original !== text ? original : undefined,
    };
  });
}
