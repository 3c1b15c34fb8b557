import { readdirSync } from 'node:fs';

/** What file managers leave in a folder makes it nobody's. */
const FOLDER_METADATA = new Set(['.ds_store', '.localized', 'desktop.ini', 'thumbs.db']);

/** Undefined for a folder that can't be read; one that isn't there holds nothing. */
export function contents(folder: string): string[] | undefined {
  try {
    return readdirSync(folder).filter((name) => !FOLDER_METADATA.has(name.toLowerCase()));
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? [] : undefined;
  }
}

export const holdsFiles = (folder: string): boolean => contents(folder)?.length !== 0;
