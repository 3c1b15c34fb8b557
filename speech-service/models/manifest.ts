import { statSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isRecord } from '#shared/utils/parse-record.ts';
import { ABOUT } from '../hub/content.ts';

/** The files of a model as the hub lists them. It lies beside them and tells what must be there. */
export interface Manifest {
  files: { path: string; size: number; sha256: string }[];
}

export const MANIFEST = 'files.json';
/** What has arrived of a file so far. */
export const PART = '.part';

/** Each file is looked for whenever the models are listed. */
const MOST_FILES = 500;
/** Disks take 255 letters, and some names get an ending. */
const NAME = /^\w[\w.-]{0,199}$/;

/**
 * The list comes from a server that anybody may have named: its paths must stay inside the model's folder, and no disk
 * may stumble over them. Without a description no model can be used.
 */
export function readManifest(value: unknown): Manifest | undefined {
  const files = isRecord(value) ? value['files'] : undefined;
  if (!Array.isArray(files) || files.length > MOST_FILES || !files.every(isListedFile)) return undefined;
  const names = new Set(files.map(({ path }) => path.toLowerCase()));
  const described = files.some(({ path, size }) => path === ABOUT && size > 0);
  if (!described || names.size < files.length || names.has(MANIFEST)) return undefined;
  return { files: files.map(({ path, size, sha256 }) => ({ path, size, sha256 })) };
}

const isListedFile = (file: unknown): file is Manifest['files'][number] =>
  isRecord(file) &&
  typeof file['path'] === 'string' &&
  NAME.test(file['path']) &&
  !file['path'].toLowerCase().endsWith(PART) &&
  Number.isSafeInteger(file['size']) &&
  Number(file['size']) >= 0 &&
  typeof file['sha256'] === 'string' &&
  /^[\da-f]{64}$/.test(file['sha256']);

export const sizeOf = ({ files }: Manifest) => files.reduce((sum, { size }) => sum + size, 0);

export interface Presence {
  /** Every file is there, whole. */
  complete: boolean;
  bytes: number;
}

/** Looks at the files themselves, so that nothing counts as installed that somebody has taken away. */
export function presenceIn(folder: string, manifest = manifestIn(folder)): Presence {
  if (!manifest) return { complete: false, bytes: 0 };
  const found = manifest.files.map(({ path, size }) => {
    const whole = fileSize(join(folder, path));
    return { whole: whole === size, bytes: whole ?? fileSize(join(folder, path + PART)) ?? 0 };
  });
  return { complete: found.every(({ whole }) => whole), bytes: found.reduce((sum, { bytes }) => sum + bytes, 0) };
}

/** What cannot be looked at counts as missing: one sick folder must not take the list of all models away. */
function fileSize(path: string) {
  try {
    return statSync(path, { throwIfNoEntry: false })?.size;
  } catch {
    return undefined;
  }
}

export function manifestIn(folder: string): Manifest | undefined {
  try {
    return readManifest(JSON.parse(readFileSync(join(folder, MANIFEST), 'utf8')));
  } catch {
    return undefined;
  }
}
