import { realpathSync } from 'node:fs';
import { isAbsolute, relative, resolve, sep } from 'node:path';

/** What lies in the data folder is stored by its path from there, and so is found again after the folder has moved. */
export function portablePath(dataDir: string, path: string): string {
  const inside = [dataDir, realOf(dataDir)]
    .map((root) => relative(root, path))
    .find((rest) => rest !== '' && rest !== '..' && !rest.startsWith(`..${sep}`) && !isAbsolute(rest));
  return inside ?? path;
}

export const fullPath = (dataDir: string, stored: string): string => resolve(dataDir, stored);

function realOf(folder: string) {
  try {
    return realpathSync(folder);
  } catch {
    return folder;
  }
}
