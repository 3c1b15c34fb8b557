import { lstat } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { readJson } from '#node/files/read-json.ts';
import { FILE_RENAME } from '#node/files/rename-with-retry.ts';
import { replaceFile } from '#node/files/replace-file.ts';
import { soundEntries } from '#shared/utils/stored.ts';

const MOST_ROOTS = 8;

/**
 * Long-form chapters that were made before the move are known by where the voices lay then: the backend looks them up
 * under each folder that is listed here.
 */
export async function recordPreviousVoicesRoot(source: string, target: string): Promise<void> {
  const cache = join(target, 'outputs/longform_cache');
  if (!(await lstat(cache).catch(() => undefined))?.isDirectory()) return;
  const file = join(cache, 'voices_roots.json');
  const listed = readJson(file, soundEntries(v.pipe(v.string(), v.nonEmpty()))) ?? [];
  const previous = join(source, 'voices');
  if (listed.includes(previous)) return;
  await replaceFile(file, JSON.stringify([previous, ...listed].slice(0, MOST_ROOTS)), FILE_RENAME);
}
