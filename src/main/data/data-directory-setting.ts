import { mkdir, readFile, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import * as v from 'valibot';
import { breaksLines } from '#main/files/paths.ts';
import { FILE_RENAME } from '#node/files/rename-with-retry.ts';
import { replaceFile } from '#node/files/replace-file.ts';
import { refusedPath } from '#shared/utils/known-failure.ts';
import { settingLines, withSetting, withSettingLines } from '#shared/utils/shared-settings.ts';
import { growing } from '#shared/utils/stored.ts';

const NAME = 'KESTRANE_DATA_DIR';

/**
 * The settings that host and backend share, before and after a change. Byte for byte, each byte as one letter: people
 * write this file too, and get back what they wrote.
 */
export const settingChange = growing({
  path: v.string(),
  /** null: there was no file. */
  before: v.nullable(v.string()),
  after: v.string(),
});
export type SettingChange = v.InferOutput<typeof settingChange>;

/** The change that names the backend's data folder from its next start on; null: its usual one. */
export async function planDataDirectorySetting(value: string | null, path: string): Promise<SettingChange> {
  if (value !== null && breaksLines(value)) throw refusedPath('unsafe_path', value);
  const before = await readBytes(path);
  const written = value && Buffer.from(value).toString('latin1');
  return { path, before, after: withSetting(before ?? '', NAME, written) };
}

export const writeDataDirectorySetting = ({ path, after }: SettingChange): Promise<void> => writeBytes(path, after);

/** Takes the change back; what others have written meanwhile stays. */
export async function restoreDataDirectorySetting({ path, before, after }: SettingChange): Promise<void> {
  const now = await readBytes(path);
  if (now === before) return;
  if (now !== after) await writeBytes(path, withSettingLines(now ?? '', NAME, settingLines(before ?? '', NAME)));
  else if (before === null) await rm(path);
  else await writeBytes(path, before);
}

async function readBytes(path: string): Promise<string | null> {
  try {
    return await readFile(path, 'latin1');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
}

async function writeBytes(path: string, text: string) {
  await mkdir(dirname(path), { recursive: true, mode: 0o700 });
  await replaceFile(path, Buffer.from(text, 'latin1'), { mode: 0o600, ...FILE_RENAME });
}
