import { rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { portableFilename } from '#shared/utils/portable-filename.ts';
import type { BookDetails } from '#shared/wire/book-wish.ts';
import { mediaPrograms } from '#shared/wire/machine.ts';
import { hasEncoder } from '../media/encoders.ts';
import { convertMedia, examineMedia, fromKnown, type KnownInput } from '../media/media.ts';
import { requireTool } from '../media/tools.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { phrase, say } from '../texts.ts';
import { loudnessFilter } from './loudness.ts';
import type { Binding } from './order.ts';
import { milliseconds } from './parts.ts';

export interface BoundChapter {
  title: string;
  /** Its sound, one file after the other. */
  paths: readonly string[];
  /** In samples. */
  length: number;
}

/** The sound of the first input, with what the second tells about it, and nothing that changes from day to day. */
const JOINED = ['-map', '0:a', '-map_metadata', '1', '-map_chapters', '1', '-fflags', '+bitexact'];
/** Players list such a file among the audiobooks. */
const AUDIOBOOK = ['-metadata', 'media_type=2'];
const FORMATS = {
  m4b: {
    encoder: 'aac',
    output: ['-c:a', 'aac', '-b:a', '64k', ...AUDIOBOOK, '-movflags', '+faststart', '-f', 'ipod'],
  },
  mp3: { encoder: 'libmp3lame', output: ['-c:a', 'libmp3lame', '-b:a', '96k', '-id3v2_version', '3', '-f', 'mp3'] },
};

/** Players look for each detail under a name of their own. */
const TAGS: Record<keyof BookDetails, readonly string[]> = {
  title: ['title', 'album'],
  author: ['artist', 'album_artist'],
  narrator: ['composer'],
  year: ['date'],
  genre: ['genre'],
  description: ['comment', 'description'],
};

/** The line break behind any backslash counts as a part of the text, also where that one is escaped: a blank parts them. */
const escaped = (text: string) =>
  text
    .replaceAll(/[\r\n]+/g, '\n')
    .replaceAll(/[=;#\\\n]/g, '\\$&')
    .replace(/\\$/, '$& ');

/** The details and chapters of a book, as ffmpeg reads them. */
function describeBook(details: BookDetails, chapters: readonly BoundChapter[]): string {
  const lines = [';FFMETADATA1'];
  for (const [name, tags] of Object.entries(TAGS)) {
    const value = details[name as keyof BookDetails];
    if (value) lines.push(...tags.map((tag) => `${tag}=${escaped(value)}`));
  }
  let at = 0;
  for (const { title, length } of chapters) {
    const start = milliseconds(at);
    at += length;
    lines.push('[CHAPTER]', 'TIMEBASE=1/1000', `START=${start}`, `END=${milliseconds(at)}`, `title=${escaped(title)}`);
  }
  return `${lines.join('\n')}\n`;
}

/** Even a slow machine writes this many seconds of sound in one. */
const SLOWEST = 5;
const SHORTEST_LIMIT_S = 600;

/** Makes one file of the chapters, and gives its name. `progress` is told which part of the work is done. */
export async function bindBook(
  { library, scratch }: Service,
  title: string,
  { format, loudness, details, cover }: Binding,
  chapters: readonly BoundChapter[],
  signal: AbortSignal,
  progress: (share: number) => void,
): Promise<string> {
  const length = milliseconds(chapters.reduce((sum, chapter) => sum + chapter.length, 0)) / 1000;
  const run = { signal, seconds: Math.max(SHORTEST_LIMIT_S, length / SLOWEST) };
  return scratch.lend(async (folder) => {
    const list: KnownInput = { path: join(folder, 'chapters.txt'), format: 'concat' };
    const about: KnownInput = { path: join(folder, 'about.txt'), format: 'ffmetadata' };
    const quoted = (path: string) => `file '${path.replaceAll("'", String.raw`'\''`)}'`;
    await writeFile(
      list.path,
      chapters
        .flatMap(({ paths }) => paths)
        .map(quoted)
        .join('\n'),
    );
    await writeFile(about.path, describeBook(details, chapters));
    const filter = await loudnessFilter(loudness, fromKnown(list), run);
    const picture: KnownInput[] = cover ? [{ path: library.covers.pathOf(cover), format: 'jpeg_pipe' }] : [];
    const book = join(folder, 'book');
    const written = convertMedia(book, {
      inputs: [list, about, ...picture],
      output: [
        ...JOINED,
        ...(cover ? ['-map', '2:v', '-c:v', 'copy', '-disposition:v:0', 'attached_pic'] : []),
        ...(filter ? ['-af', filter] : []),
        ...FORMATS[format].output,
      ],
      progress: (seconds) => progress(Math.min(1, seconds / length)),
      ...run,
    });
    await written.catch(explain);
    // A part that can't be read ends the sound early, and ffmpeg calls that a success.
    const { seconds } = await examineMedia(book, signal);
    if (Math.abs(seconds - length) > 1) explain();
    const name = freeName(library.books.has, title, format);
    await rename(book, library.books.placeFor(name));
    return name;
  });
}

function explain(error?: unknown): never {
  const isKnown = error !== undefined && !(error instanceof Refusal && error.status === 422);
  if (isKnown) throw error;
  throw new Refusal(
    500,
    say('The book could not be written. Its chapters are kept: try again, or choose the other format'),
  );
}

/** After hours of work it would be too late to say that the book can't be written. */
export async function requireEncoder(format: Binding['format'], signal: AbortSignal): Promise<void> {
  for (const tool of mediaPrograms)
    requireTool(tool, phrase('A book can only be written with {{tool}}, which is missing.'));
  const { encoder } = FORMATS[format];
  if (!(await hasEncoder(encoder, signal)))
    throw new Refusal(
      409,
      say(
        'The ffmpeg of this computer lacks the encoder “{{encoder}}” for {{format}} files. Choose the other format, or install a complete ffmpeg',
        { encoder, format: format.toUpperCase() },
      ),
      { docs_topic: 'MEDIA_TOOL_MISSING' },
    );
}

export const bookName = (title: string, ending: string): string =>
  portableFilename(`${title.trim() || say('Untitled')}.${ending}`, say('Untitled'));

/** An earlier book of the same title stays: somebody may be listening to it. */
function freeName(isTaken: (name: string) => boolean, title: string, ending: string): string {
  const first = bookName(title, ending);
  const stem = first.slice(0, -ending.length - 1);
  let name = first;
  for (let copy = 2; isTaken(name); copy++) name = `${stem} (${copy}).${ending}`;
  return name;
}
