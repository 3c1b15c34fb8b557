import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Weights } from './program.ts';

const MODEL = '/usr/share/pocketsphinx/model/en-us';
const LIBRARIES = ['/usr/lib/x86_64-linux-gnu', '/usr/lib/aarch64-linux-gnu', '/usr/lib64', '/usr/lib'];

/** PocketSphinx, which writes down English without any download, where the system has its packages. */
export function findSystemListener(): Weights | undefined {
  const library = LIBRARIES.find((folder) => existsSync(join(folder, 'libpocketsphinx.so.3')));
  if (!library || !existsSync(MODEL)) return undefined;
  return { id: 'pocketsphinx', engine: 'pocketsphinx', files: { library, model: MODEL } };
}
