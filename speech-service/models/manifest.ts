import { statSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { readJson } from '#node/files/read-json.ts';

/** What a model that this service itself speaks with says about itself. */
export const ABOUT = 'model.json';
export const MANIFEST = 'files.json';
/** What has arrived of a file so far. */
export const PART = '.part';

/** Disks take 255 letters, and some names get an ending. */
const NAME = /^\w[\w.-]{0,199}$/;

const listedFile = v.object({
  path: v.pipe(v.string(), v.regex(NAME)),
  size: v.pipe(v.number(), v.safeInteger(), v.minValue(0)),
  sha256: v.pipe(v.string(), v.regex(/^[\da-f]{64}$/)),
  /** Its place in the repository, where it has another there. */
  from: v.optional(v.string()),
});

/** The files of a model, as the hub vouches for them. It lies beside them and tells what must be there. */
export const modelFiles = v.object({
  /** The commit that they are from. */
  revision: v.optional(v.string()),
  files: v.pipe(v.array(listedFile), v.nonEmpty()),
});
export type Manifest = v.InferOutput<typeof modelFiles>;

export const sizeOf = ({ files }: Manifest) => files.reduce((sum, { size }) => sum + size, 0);

export interface Presence {
  /** Every file is there, whole. */
  complete: boolean;
  bytes: number;
}

/**
 * Looks at the files themselves, so that nothing counts as installed that somebody has taken away, and everything that
 * somebody has put there by hand.
 */
export function presenceIn(folder: string, names: readonly string[], listed = manifestIn(folder)): Presence {
  const found = names.map((name) => {
    const wanted = listed?.files.find(({ path }) => path === name)?.size;
    const size = fileSize(join(folder, name));
    return {
      whole: size !== undefined && size > 0 && (wanted === undefined || size === wanted),
      bytes: size ?? fileSize(join(folder, name + PART)) ?? 0,
    };
  });
  return {
    complete: found.length > 0 && found.every(({ whole }) => whole),
    bytes: found.reduce((sum, { bytes }) => sum + bytes, 0),
  };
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
