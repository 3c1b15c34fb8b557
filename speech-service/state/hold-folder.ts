import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdir, realpath } from 'node:fs/promises';
import { createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';

/** So long the one before may need to end. */
const PATIENCE_MS = 5000;
const LOOK_MS = 50;

/** Names that the system itself forgets with the process, however that ends. A file would stay, and hold up the next one. */
const PLACES: Partial<Record<NodeJS.Platform, string>> = { linux: '\0', win32: '\\\\.\\pipe\\' };

/**
 * Keeps the data folder to this process until it ends. Whoever writes there holds all in memory, and would undo what
 * another one has written.
 */
export async function holdFolder(folder: string): Promise<void> {
  const place = PLACES[process.platform];
  if (place === undefined) return;
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const name = createHash('sha256')
    .update(await realpath(folder))
    .digest('hex');
  for (
    const deadline = Date.now() + PATIENCE_MS;
    !(await take(`${place}ondrelle-speech-${name}`));
    await sleep(LOOK_MS)
  )
    if (Date.now() > deadline) throw new Error('Another speech backend is using it. End that one first.');
}

async function take(name: string): Promise<boolean> {
  const server = createServer((caller) => caller.destroy()).unref();
  try {
    await once(server.listen(name), 'listening');
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') return false;
    throw error;
  }
}
