import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

const PLACES = ['Default/IndexedDB', 'Default/Local Storage'];

const namesIn = (folder: string): Promise<string[]> => readdir(folder).catch(() => []);

/**
 * The browser begins a damaged database anew. But where only the name of its list of files is damaged, it fails to open
 * the database at every start, though all of it is there. Before the browser starts.
 */
export async function mendDatabases(profileDir: string): Promise<void> {
  for (const place of PLACES) {
    const folder = join(profileDir, place);
    for (const name of await namesIn(folder)) await mend(join(folder, name));
  }
}

async function mend(database: string): Promise<void> {
  const lists = (await namesIn(database)).filter((name) => /^MANIFEST-\d+$/.test(name));
  // Of several, nobody but the browser knows which counts.
  if (lists.length !== 1) return;
  const file = join(database, 'CURRENT');
  const content = `${lists[0]}\n`;
  if ((await readFile(file, 'utf8').catch(() => '')) !== content) await writeFile(file, content, { mode: 0o600 });
}
