import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdir, realpath } from 'node:fs/promises';
import { createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { HeldElsewhere, holdAmongComputers } from './hold-among-computers.ts';

/** So long the one before may need to end. */
const PATIENCE_MS = 5000;
const LOOK_MS = 50;
/** A network folder takes its time. */
const LOOK_ELSEWHERE_MS = 500;

/** Names that the system itself forgets with the process, however that ends. A file would stay, and hold up the next one. */
const PLACES: Partial<Record<NodeJS.Platform, string>> = { linux: '\0', win32: '\\\\.\\pipe\\' };

/** Another backend on this computer works in the folder, such as that of another account. */
export class HeldHere extends Error {
  constructor() {
    super('Another speech backend is using it. End that one first.');
  }
}

/**
 * Keeps the data folder to this process until it ends. Whoever writes there holds all in memory, and would undo what
 * another one has written. `lost`: the folder has gone, or somebody else has it.
 */
export async function holdFolder(folder: string, lost: () => void): Promise<void> {
  // oxlint-disable-next-line habits/make-folder -- before anybody works in it
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const deadline = Date.now() + PATIENCE_MS;
  for (let waits = false; !(await holdHere(folder)); waits = true) {
    if (Date.now() > deadline) throw new HeldHere();
    if (!waits) console.log(`Waiting for another speech backend to end, which is using ${folder}`);
    await sleep(LOOK_MS);
  }
  for (;;)
    try {
      await holdAmongComputers(folder, lost);
      return;
    } catch (error) {
      if (!(error instanceof HeldElsewhere) || Date.now() > deadline) throw error;
      await sleep(LOOK_ELSEWHERE_MS);
    }
}

/** Among the processes of this computer. */
async function holdHere(folder: string): Promise<boolean> {
  const place = PLACES[process.platform];
  if (place === undefined) return true;
  const name = createHash('sha256')
    .update(await realpath(folder))
    .digest('hex');
  const server = createServer((caller) => caller.destroy()).unref();
  try {
    await once(server.listen(`${place}ondrelle-speech-${name}`), 'listening');
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') return false;
    throw error;
  }
}
