import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { hardwareEncoding } from '../media/encoders.ts';
import { convertMedia, examineMedia } from '../media/media.ts';
import { captionsOf, ORIGINAL } from './captions.ts';
import { type Desk, mixTrack, slowSound } from './mix.ts';
import { LONG_RUN_S } from './film-sound.ts';
import type { StretchedTime } from './stretched-time.ts';
import { requireTrack, timeOf } from './track.ts';
import { writeAss } from './write-subtitles.ts';

export interface FilmWish {
  /** Languages, and "original" for the film's own sound. */
  tracks: readonly string[];
  /** The one that plays by itself. Its speech may have slowed the picture down. */
  main: string;
  background: boolean;
  level: number;
  subtitles?: { both: boolean; karaoke: boolean } | undefined;
  /** Films for people are written as they have chosen, those for the player as it is quickest. */
  isExport?: boolean;
}

const AAC = ['-c:a', 'aac', '-b:a', '192k', '-f', 'mp4'];
/** Any player shows it. */
export const H264 = ['-c:v', 'libx264', '-preset', 'veryfast', '-crf', '20', '-pix_fmt', 'yuv420p'];
export const EVEN_SIZE = 'scale=trunc(iw/2)*2:trunc(ih/2)*2';

/** Makes a picture smaller whose shorter side is longer than that. */
const shrinkTo = (side: number) => ['iw', 'ih'].map((length) => `trunc(${length}*${side}/min(iw\\,ih)/2)*2`).join(':');

/** Writes the film with its dubs. The picture is made anew only where it has to be. */
export async function makeFilm(desk: Desk, wish: FilmWish, to: string) {
  const { dub, folder, signal } = desk;
  const { tracks, main, background, level, subtitles } = wish;
  const time = timeOf(main === ORIGINAL ? undefined : requireTrack(dub, main));
  const { tracks: parts } = await examineMedia(dub.source, signal);
  const picture = parts.find(({ kind }) => kind === 'video');
  const own = parts.find(({ kind }) => kind === 'audio');
  const sounds: string[] = [];
  for (const code of tracks) {
    if (code === ORIGINAL) {
      sounds.push(time.isPlain ? dub.source : await slowSound(desk, dub.source, time, own?.begins));
      continue;
    }
    const path = join(folder, `sound-${sounds.length}.m4a`);
    await mixTrack(desk, { track: requireTrack(dub, code), background, level, time }, path, AAC);
    sounds.push(path);
  }
  const filters = time.isPlain ? [] : [`setpts='(${paceOf(time, dub.facts.seconds ?? 0)})/TB'`];
  if (subtitles) {
    const captions = captionsOf(dub, main, subtitles.both, time);
    await writeFile(join(folder, 'captions.ass'), writeAss(captions, subtitles));
    filters.push('ass=captions.ass');
  }
  const { encoder, max_resolution: size = 'original' } = wish.isExport
    ? (desk.service.preferences.choices.video_export ?? {})
    : {};
  const most = Number.parseInt(size, 10);
  if (picture && Math.min(picture.width ?? 0, picture.height ?? 0) > most) filters.push(`scale=${shrinkTo(most)}`);
  const isKept = picture?.codec === 'h264' && filters.length === 0;
  const write = async ({ options, filter }: { options: readonly string[]; filter?: string }) => {
    // A long film has more to say than an argument may.
    const last = filter ? [EVEN_SIZE, filter] : [EVEN_SIZE];
    if (!isKept) await writeFile(join(folder, 'picture.txt'), [...filters, ...last].join(','));
    const show = isKept ? ['-c:v', 'copy'] : ['-filter_script:v', 'picture.txt', '-fps_mode', 'vfr', ...options];
    await convertMedia(to, {
      inputs: [dub.source, ...sounds],
      output: [
        ...(picture ? ['-map', '0:v:0', ...show] : []),
        ...tracks.flatMap((code, i) => ['-map', `${i + 1}:a:0`, ...describe(code, i, code === main)]),
        // The film's own sound may be of a kind that this file can't hold.
        '-c:a',
        'aac',
        '-b:a',
        '192k',
        ...tracks.flatMap((code, i) => (code === ORIGINAL ? [] : [`-c:a:${i}`, 'copy'])),
        '-map_metadata',
        '-1',
        '-movflags',
        '+faststart',
        '-f',
        'mp4',
      ],
      seconds: LONG_RUN_S,
      cwd: folder,
      signal,
    });
  };
  const card = !isKept && encoder === 'hardware' ? await hardwareEncoding() : undefined;
  try {
    await write(card ?? { options: H264 });
  } catch (error) {
    if (!card || signal.aborted || (error as NodeJS.ErrnoException).code === 'ENOSPC') throw error;
    desk.service.journal.write(`The graphics card could not write a film, the processor does: ${String(error)}`);
    await write({ options: H264 });
  }
}

function describe(code: string, at: number, isMain: boolean) {
  const language = code === ORIGINAL ? undefined : threeLetters(code);
  const name = code === ORIGINAL ? 'Original' : (new Intl.DisplayNames('en', { type: 'language' }).of(code) ?? code);
  return [
    ...(language ? [`-metadata:s:a:${at}`, `language=${language}`] : []),
    `-metadata:s:a:${at}`,
    `handler_name=${name}`,
    `-disposition:a:${at}`,
    isMain ? 'default' : '0',
  ];
}

let longCodes: Map<string, string> | undefined;

/** Films name a language by three letters, everybody else by two. */
function threeLetters(code: string): string {
  const base = code.toLowerCase().split('-')[0]!;
  const letters = Array.from('abcdefghijklmnopqrstuvwxyz');
  longCodes ??= new Map(
    letters
      .flatMap((a) => letters.flatMap((b) => letters.map((c) => a + b + c)))
      .map((long): [string, string] => [Intl.getCanonicalLocales(long)[0]!, long])
      .filter(([short, long]) => short !== long)
      .reverse(),
  );
  return longCodes.get(base) ?? base;
}

/** When each picture comes, halving the parts again and again: ffmpeg neither nests deeply nor looks through thousands. */
function paceOf(time: StretchedTime, seconds: number): string {
  const parts = time.parts(seconds);
  const write = (from: number, to: number): string => {
    if (to - from === 1) {
      const { start, stretch, at } = parts[from]!;
      return `${at.toFixed(4)}+(T-${start.toFixed(4)})*${stretch.toFixed(5)}`;
    }
    const middle = (from + to) >> 1;
    return String.raw`if(lt(T\,${parts[middle]!.start.toFixed(4)})\,${write(from, middle)}\,${write(middle, to)})`;
  };
  return write(0, parts.length);
}
