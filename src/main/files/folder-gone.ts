import { readdir } from 'node:fs/promises';
import { hasIdentity, type Identity } from './folder-identity.ts';

/** A network folder may be gone for a moment. */
const MISSES = 2;

/**
 * Ends once a folder isn't there any more, or another one is in its place. False: nobody wants to know any more. `wait`
 * lies between two looks, and tells whether there is to be another one.
 */
export async function untilGone(
  folder: string,
  identity: Identity | undefined,
  wait: () => Promise<boolean>,
): Promise<boolean> {
  for (let misses = 0; misses < MISSES;) {
    if (!(await wait())) return false;
    misses = (await isThere(folder, identity)) ? 0 : misses + 1;
  }
  return true;
}

async function isThere(folder: string, identity: Identity | undefined): Promise<boolean> {
  if (identity !== undefined) return await hasIdentity(folder, identity);
  // Some disks can't tell a folder from another one in its place.
  return (await readdir(folder).catch(() => [])).length > 0;
}
