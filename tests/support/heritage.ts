import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cp, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliDecompressSync } from 'node:zlib';
import type { App } from './app.ts';
import { makeProfile, moveIn } from './settled-profile.ts';

const FOLDER = join(import.meta.dirname, '../media/version-0.1');

/** What the page of version 0.1 has kept: local storage, and the records of each store of its databases. */
interface PageStorage {
  texts: Record<string, string>;
  databases: Record<string, Record<string, [key: IDBValidKey, value: unknown][]>>;
}

/** A record of `tests/media/version-0.1`, read. */
export const readHeritage = async <Content>(file: string): Promise<Content> =>
  JSON.parse(await readFile(join(FOLDER, file), 'utf8')) as Content;

/** In a page of the application's origin, before any of its modules reads. Files come as texts, by their numbers. */
async function restoreStorage(stored: string) {
  const { texts, databases, files } = JSON.parse(stored) as PageStorage & { files: string[] };
  const revive = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(revive);
    if (typeof value !== 'object' || value === null) return value;
    const fields = value as Record<string, unknown>;
    if (!('$file' in fields))
      return Object.fromEntries(Object.entries(fields).map(([name, one]) => [name, revive(one)]));
    const { $file, name, ...facts } = fields as { $file: number; name?: string };
    const content = [Uint8Array.from(atob(files[$file]!), (letter) => letter.charCodeAt(0))];
    return name === undefined ? new Blob(content, facts) : new File(content, name, facts);
  };
  for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, text);
  for (const [name, stores] of Object.entries(databases))
    await new Promise<void>((resolve, reject) => {
      const request = indexedDB.open(name, 1);
      request.onerror = () => reject(request.error!);
      request.onupgradeneeded = () => {
        for (const [store, records] of Object.entries(stores)) {
          const made = request.result.createObjectStore(store);
          for (const [key, value] of records) made.put(revive(value), key);
        }
      };
      request.onsuccess = () => {
        request.result.close();
        resolve();
      };
    });
}

/** Puts everything where version 0.1 had it. */
export async function layOutHeritage({ root, userData, data }: App['folders']): Promise<void> {
  // Sounds, films and pictures. Many are in there several times, so that together they take a third.
  const unpacking = spawn('tar', ['-x', '-C', root], { stdio: ['pipe', 'inherit', 'inherit'] });
  unpacking.stdin.end(brotliDecompressSync(await readFile(join(FOLDER, 'media.tar.br'))));
  await once(unpacking, 'close');
  await cp(join(FOLDER, 'data'), data, { recursive: true });
  await cp(join(FOLDER, 'user-data'), userData, { recursive: true });

  const { id } = await readHeritage<{ id: string }>('data/dub_jobs/current.json');
  const dub = join(data, 'dub_jobs', id);
  // What the service takes out of a film is large, and comes out of it again.
  const sound = ['-ac', '1', '-ar', '48000'];
  const extracted = ['sound.wav', 'background.flac'].flatMap((name) => [...sound, join(dub, name)]);
  await promisify(execFile)('ffmpeg', ['-v', 'error', '-i', join(dub, 'film.mp4'), ...extracted]);

  const files = await Promise.all([0, 1].map((number) => readFile(join(root, 'page', String(number)), 'base64')));
  const stored = JSON.stringify({ ...(await readHeritage<PageStorage>('page.json')), files });
  const profile = await makeProfile((page) => page.evaluate(restoreStorage, stored));
  await moveIn(join(userData, 'browser'), profile);
}
