import { existsSync } from 'node:fs';
import { extname } from 'node:path';
import { fallbackCopy } from '#main/life/fallback-copy.ts';
import type { FileFilter } from '#shell/port.ts';
import { SOUND_OR_FILM } from './backend-download.ts';

/**
 * `otherEnding`: of another form in which the file can be had. Both share a filter, since choosing one of two would
 * leave the name as it is.
 */
export function saveFiltersFor(name: string, locale: string, otherEnding?: string): FileFilter[] {
  const all = { name: fallbackCopy(locale).allFiles, extensions: ['*'] };
  const extension = /^.+\.([a-z0-9]{1,8})$/is.exec(name)?.[1]?.toLowerCase();
  if (!extension) return [all];
  const extensions = otherEnding ? [extension, otherEnding] : [extension];
  return [{ name: extensions.map((one) => one.toUpperCase()).join(', '), extensions }, all];
}

export const hasEnding = (path: string, ending: string): boolean =>
  extname(path).toLowerCase() === `.${ending}`.toLowerCase();

/** "Chapter 1.2" has no file ending. */
const ENDING = /^\.[a-z]\w{0,4}$/i;
/** Endings of the same kind of file. */
const ALIKE = [/^\.(?:m4a|m4b|mp4)$/i, /^\.(?:ogg|opus)$/i];

/**
 * Without an ending no program would open the file, and with that of another kind of sound or film many refuse it. Any
 * other ending is the person's own choice.
 */
function withTrueEnding(path: string, suggested: string): string {
  const ending = extname(path);
  if (!ENDING.test(ending)) return path + suggested;
  const untrue = SOUND_OR_FILM.test(ending) && !ALIKE.some((kind) => kind.test(ending) && kind.test(suggested));
  return untrue ? path.slice(0, -ending.length) + suggested : path;
}

/**
 * Asks where a file goes, until its name fits what it is. The dialog knew nothing of a file that already has the mended
 * name, so it asks about that one again.
 */
export async function askForTarget(
  ask: (start: string) => Promise<string | null>,
  start: string,
  otherEnding?: string,
): Promise<string | null> {
  const chosen = await ask(start);
  const suggested = extname(start);
  if (!chosen || !suggested) return chosen;
  if ([suggested.slice(1), otherEnding].some((ending) => ending && hasEnding(chosen, ending))) return chosen;
  const path = withTrueEnding(chosen, suggested);
  return path !== chosen && existsSync(path) ? askForTarget(ask, path, otherEnding) : path;
}
