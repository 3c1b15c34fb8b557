import { statSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** The files of a model as the hub lists them. It lies beside them and tells what must be there. */
export interface Manifest {
  files: { path: string; size: number; sha256: string }[];
}

export const MANIFEST = 'files.json';
/** What has arrived of a file so far. */
export const PART = '.part';

/** The list comes from a server that anybody may have named: its paths must stay inside the model's folder. */
export function readManifest(value: unknown): Manifest | undefined {
  const files = (value as Partial<Manifest> | undefined)?.files;
  const sound =
    Array.isArray(files) &&
    files.length > 0 &&
    files.every(
      ({ path, size, sha256 }) =>
        /^\w[\w.-]*$/.test(path) &&
        path !== MANIFEST &&
        !path.endsWith(PART) &&
        Number.isSafeInteger(size) &&
        size >= 0 &&
        /^[\da-f]{64}$/.test(sha256),
    );
  return sound ? { files: files.map(({ path, size, sha256 }) => ({ path, size, sha256 })) } : undefined;
}

export const sizeOf = ({ files }: Manifest) => files.reduce((sum, { size }) => sum + size, 0);

export interface Presence {
  /** Every file is there, whole. */
  complete: boolean;
  bytes: number;
}

/** Looks at the files themselves, so that nothing counts as installed that somebody has taken away. */
export function presenceIn(folder: string): Presence {
  const manifest = manifestIn(folder);
  if (!manifest) return { complete: false, bytes: 0 };
  const found = manifest.files.map(({ path, size }) => {
    const whole = fileSize(join(folder, path));
    return { whole: whole === size, bytes: whole ?? fileSize(join(folder, path + PART)) ?? 0 };
  });
  return { complete: found.every(({ whole }) => whole), bytes: found.reduce((sum, { bytes }) => sum + bytes, 0) };
}

const fileSize = (path: string) => statSync(path, { throwIfNoEntry: false })?.size;

export function manifestIn(folder: string): Manifest | undefined {
  try {
    return readManifest(JSON.parse(readFileSync(join(folder, MANIFEST), 'utf8')));
  } catch {
    return undefined;
  }
}
