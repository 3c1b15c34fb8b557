import { stat } from 'node:fs/promises';
import { dirname } from 'node:path';

const diskOf = async (path: string) => (await stat(path)).dev;

/** The folder at which the disk hangs that holds a path. */
export async function mountOf(path: string): Promise<string> {
  const disk = await diskOf(path);
  let mount = path;
  while (dirname(mount) !== mount && (await diskOf(dirname(mount))) === disk) mount = dirname(mount);
  return mount;
}

/** Whether a disk still hangs there. */
export async function isMount(path: string): Promise<boolean> {
  try {
    return dirname(path) === path || (await diskOf(path)) !== (await diskOf(dirname(path)));
  } catch {
    return false;
  }
}
