import { basename } from 'node:path';
import { JsonFile } from '#node/files/json-file.ts';

/** A small file that the host keeps for itself, private to its user. Whoever reads it judges what is in it. */
export const hostFile = (path: string, indent = 2): JsonFile =>
  new JsonFile<unknown>(
    path,
    undefined,
    (value) => {
      if (value === undefined) console.warn(`[files] ${basename(path)} was damaged, and has been set aside`);
      return value;
    },
    { mode: 0o600, indent },
  );
