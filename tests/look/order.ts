import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { LookedAt } from './languages.ts';

const env = (name: string) => process.env[`ONDRELLE_LOOK_${name}`]!;

/** Where the application to look at is built. */
export const built = env('FOLDER');
export const { languages, madeUp } = JSON.parse(await readFile(join(built, 'page.json'), 'utf8')) as LookedAt;
/** The folder that pictures go to. */
export const pictures = env('PICTURES');
export const studioCount = Number(env('STUDIOS'));

export function isWanted(place: string): boolean {
  const wanted = env('PAGES').split(' ').filter(Boolean);
  return wanted.length === 0 || wanted.some((start) => place.startsWith(start));
}
