import { statSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { readJson } from '#node/files/read-json.ts';
import { ABOUT } from '../hub/content.ts';

export const MANIFEST = 'files.json';
/** What has arrived of a file so far. */
export const PART = '.part';

/** Each file is looked for whenever the models are listed. */
const MOST_FILES = 500;
/** Disks take 255 letters, and some names get an ending. */
const NAME = /^\w[\w.-]{0,199}$/;

const listedFile = v.object({
  path: v.pipe(
    v.string(),
    v.regex(NAME),
    v.check((path) => !path.toLowerCase().endsWith(PART)),
  ),
  size: v.pipe(v.number(), v.safeInteger(), v.minValue(0)),
  sha256: v.pipe(v.string(), v.regex(/^[\da-f]{64}$/)),
});

/**
 * The files of a model as the hub lists them. It lies beside them and tells what must be there. The list comes from a server
 * that anybody may have named: its paths must stay inside the model's folder, and no disk may stumble over them. Without a
 * description no model can be used.
 */
export const modelFiles = v.object({
  files: v.pipe(
    v.array(v.unknown()),
    v.maxLength(MOST_FILES),
    v.array(listedFile),
    v.check((files) => files.some(({ path, size }) => path === ABOUT && size > 0)),
    v.check((files) => {
      const names = new Set(files.map(({ path }) => path.toLowerCase()));
      return names.size === files.length && !names.has(MANIFEST);
    }),
  ),
});
export type Manifest = v.InferOutput<typeof modelFiles>;

export const sizeOf = ({ files }: Manifest) => files.reduce((sum, { size }) => sum + size, 0);

export interface Presence {
  /** Every file is there, whole. */
  complete: boolean;
  bytes: number;
}

/** Looks at the files themselves, so that nothing counts as installed that somebody has taken away. */
export function presenceIn(folder: string, listed = manifestIn(folder)): Presence {
  if (!listed) return { complete: false, bytes: 0 };
  const found = listed.files.map(({ path, size }) => {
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

export const manifestIn = (folder: string): Manifest | undefined => readJson(join(folder, MANIFEST), modelFiles);
