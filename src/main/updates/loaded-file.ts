import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';

/** An update on the disk, and what its release has announced of it. */
export interface LoadedFile {
  path: string;
  size: number;
  /** In base64. */
  sha512: string;
}

/** Whether the file is there, and exactly what was announced. */
export async function isWhole({ path, size, sha512 }: LoadedFile): Promise<boolean> {
  const found = await stat(path).catch(() => undefined);
  if (found?.size !== size) return false;
  const hash = createHash('sha512');
  await pipeline(createReadStream(path), hash);
  return hash.digest('base64') === sha512;
}

export async function requireWhole(file: LoadedFile): Promise<void> {
  if (!(await isWhole(file))) throw new Error(`${file.path} was changed or removed after it had been checked`);
}
