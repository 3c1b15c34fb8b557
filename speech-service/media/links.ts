import { join } from 'node:path';
import * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { ifSound, readAs } from '#shared/utils/stored.ts';
import type { FoundFilm } from '#shared/wire/gallery.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { runProgram, ToolFailure } from './run.ts';
import { findProgram } from './tools.ts';

/** Films that somebody has put on the web, by way of the program that knows their sites. */

const PROGRAM = 'yt-dlp';
/** Whatever the user has set up for the program's other uses must not change what it does here. */
const ALONE = ['--ignore-config', '--no-warnings', '--no-playlist', '--no-cache-dir'];

export const knowsWebPages = () => findProgram(PROGRAM) !== undefined;

export interface Way {
  signal: AbortSignal;
  /** The variables that name the proxies. */
  proxies: Record<string, string>;
  /** Other than for a short clip, in seconds. */
  longest?: number;
}

async function run(
  args: readonly string[],
  { signal, proxies, longest = 300 }: Way,
  onOutput?: (text: string) => void,
): Promise<string> {
  const path = findProgram(PROGRAM);
  if (!path)
    throw new Refusal(
      409,
      say('Links and searches need the program {{program}}. Install it, or upload the file instead.', {
        program: PROGRAM,
      }),
    );
  try {
    const { output } = await runProgram(path, [...ALONE, ...args], {
      signal,
      seconds: longest,
      onOutput,
      // Not among the arguments, which everybody on the machine can read.
      env: proxies,
    });
    return output;
  } catch (error) {
    if (!(error instanceof ToolFailure)) throw error;
    const complaint = /ERROR: (.+)/.exec(error.message)?.[1] ?? error.message;
    const status = Number(/HTTP Error (\d+)/.exec(complaint)?.[1]);
    const cause = status ? { status } : error;
    throw new Refusal(502, say('Nothing could be fetched: {{complaint}}', { complaint }), {}, { cause });
  }
}

const foundFilm = v.object({ id: v.string(), title: ifSound(v.string()), duration: ifSound(v.number()) });

export async function searchFilms(words: string, most: number, way: Way): Promise<FoundFilm[]> {
  const wanted = `ytsearch${most}:${words}`;
  const listed = await run(['--flat-playlist', '--dump-json', '--', wanted], way);
  return listed
    .split('\n')
    .flatMap((line) => readAs(foundFilm, valueIn(line)) ?? [])
    .map(({ id, title, duration }) => ({
      video_id: id,
      title: title ?? id,
      duration: duration ? String(duration) : '',
    }));
}

const requireLink = (link: string) => {
  if (!URL.canParse(link) || !/^https?:$/.test(new URL(link).protocol))
    throw new Refusal(422, say('This is not the address of a web page or a file on the web'));
};

export interface FilmWish {
  link: string;
  /** A file with the cookies that its site asks for. */
  cookies?: string | undefined;
  /** Also fetch its captions, in this language or else its own. */
  captions?: { language: string | undefined } | undefined;
}

/** Fetches a whole film, as `name` with the ending of its kind, and its captions as `name`.LANGUAGE.vtt. */
export async function fetchWholeFilm(
  { link, cookies, captions }: FilmWish,
  { folder, name }: { folder: string; name: string },
  way: Way,
  tell: (percent: number) => void,
) {
  requireLink(link);
  const languages = captions?.language ? `${captions.language}.*,.*-orig` : '.*-orig,en.*';
  const subtitles = ['--write-subs', '--write-auto-subs', '--sub-langs', languages, '--convert-subs', 'vtt'];
  await run(
    [
      ...(cookies ? ['--cookies', cookies] : []),
      ...(captions ? subtitles : []),
      '--merge-output-format=mp4',
      '--no-part',
      '--newline',
      `--output=${join(folder, `${name}.%(ext)s`)}`,
      '--',
      link,
    ],
    way,
    (text) => {
      const percent = /(\d+(?:\.\d+)?)%(?![\s\S]*\d%)/.exec(text)?.[1];
      if (percent) tell(Number(percent));
    },
  );
}

/** Fetches a stretch of a film's sound. */
export async function fetchSound(link: string, stretch: { start: number; seconds: number }, to: string, way: Way) {
  requireLink(link);
  const { start, seconds } = stretch;
  const cut = ['--download-sections', `*${start}-${start + seconds}`, '--force-keyframes-at-cuts'];
  await run(['--format', 'bestaudio/best', ...cut, '--no-part', '--output', to, '--', link], way);
}
