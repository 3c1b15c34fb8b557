/*
 * Keeps each book as one JSON file named by its id, and lists, reads, overwrites and deletes these
 * files. Nothing is held in memory: the folder itself is the list, so each call goes to the disk.
 */
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { replaceFile } from '#node/files/replace-file.ts';
import { asBytes } from './word-script.ts';

const ENDING = '.json';

/** Each book has a file of its own: a save writes no other book, and damage costs one at most. */
export function bookCopyHandlers(folder: string): Required<NonNullable<BridgeHandlers['books']>> {
  const fileOf = (id: string) => join(folder, id + ENDING);
  return {
    async listCopies() {
      const names = await readdir(folder).catch((error: NodeJS.ErrnoException) => {
        // Only the first kept copy creates the folder, so a missing one means an empty list.
        if (error.code === 'ENOENT') return [];
        throw error;
      });
      // "b7.json" gives the id "b7", while ".json" and "b7.x.json" are passed over.
      const ids = names.filter((name) => /^[^.]+\.json$/.test(name)).map((name) => name.slice(0, -ENDING.length));
      return await Promise.all(ids.map(async (id) => ({ id, writtenAt: (await stat(fileOf(id))).mtimeMs })));
    },
    async keepCopy(_caller, id, book) {
      await mkdir(folder, { recursive: true, mode: 0o700 });
      await replaceFile(fileOf(id), asBytes(book), { mode: 0o600 });
    },
    readCopy: (_caller, id) => readFile(fileOf(id)),
    removeCopy: (_caller, id) => rm(fileOf(id), { force: true }),
    removeCopies: () => rm(folder, { recursive: true, force: true }),
  };
}
