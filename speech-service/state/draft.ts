import { randomBytes } from 'node:crypto';
import { readdirSync, rmSync } from 'node:fs';
import { open, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';

const DRAFT = /\.[0-9a-f]{8}\.new$/;

/** The name of a file beside the wanted one, until it is whole. */
export const draftOf = (path: string) => `${path}.${randomBytes(4).toString('hex')}.new`;

/** Lets `write` fill a file beside the wanted one, which then takes its place whole, or not at all. */
export async function replaceWhole<T>(path: string, write: (draft: string) => Promise<T>): Promise<T> {
  const draft = draftOf(path);
  try {
    const result = await write(draft);
    await sync(draft);
    await rename(draft, path);
    return result;
  } catch (error) {
    await rm(draft, { force: true });
    throw error;
  }
}

/** Else a power cut could leave the name without its content. */
export async function sync(path: string) {
  const file = await open(path, 'r+');
  await file.sync().finally(() => file.close());
}

/** What a sudden end left half written. */
export function removeDrafts(folder: string) {
  for (const name of readdirSync(folder)) if (DRAFT.test(name)) rmSync(join(folder, name), { force: true });
}
