import { cp, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';

/**
 * Gives a folder the content of another one without moving it: for a folder that a program holds open. What can't be
 * removed stays, which does no harm among sources.
 */
export async function mirrorInPlace(source: string, target: string): Promise<void> {
  await cp(source, target, { recursive: true, force: true });
  await removeStrangers(source, target).catch(() => {});
}

async function removeStrangers(source: string, target: string): Promise<void> {
  const wanted = new Map((await readdir(source, { withFileTypes: true })).map((entry) => [entry.name, entry]));
  for (const entry of await readdir(target, { withFileTypes: true })) {
    const path = join(target, entry.name);
    const counterpart = wanted.get(entry.name);
    if (!counterpart) await rm(path, { recursive: true, force: true }).catch(() => {});
    else if (counterpart.isDirectory() && entry.isDirectory()) await removeStrangers(join(source, entry.name), path);
  }
}
