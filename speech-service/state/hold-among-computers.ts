import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { open, readFile, stat, writeFile } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { heldElsewhere, type Holder, holderIn, RENEWED_MS, thisComputer } from '#node/files/folder-holder.ts';
import { workIn } from '#node/files/make-folder.ts';
import { replaceNow, replaceWhole } from '#node/files/replace-whole.ts';
import { createTurns } from '#shared/utils/in-turn.ts';

const CHECKED_MS = 5000;
/** A network folder may be gone for a moment. */
const MISSES_BEFORE_ENDING = 2;

/** Another computer works in the folder. */
export class HeldElsewhere extends Error {
  constructor(computer: string) {
    super(`The computer “${computer}” is using it. Quit Ondrelle there first.`);
  }
}

/**
 * A file in the folder names who works there, for the other computers that share it. It also tells this folder from
 * another one that takes its place, such as a copy from a backup.
 */
export async function holdAmongComputers(folder: string, lost: () => void): Promise<void> {
  const path = holderIn(folder);
  const holder: Holder = { ...thisComputer(), run: randomUUID(), ended: false };
  const own = JSON.stringify(holder);
  const before = await textAt(path);
  const inTurn = createTurns();
  let isHeld = false;
  const refuse = (computer: string | undefined) => {
    if (computer !== undefined) throw new HeldElsewhere(computer);
  };

  async function hold() {
    await replaceWhole(path, async (draft) => {
      await writeFile(draft, own, { mode: 0o600 });
      refuse(await heldElsewhere(folder, (await stat(draft)).mtimeMs));
    });
    isHeld = true;
    workIn({ folder, mark: { path, texts: [own] } });
    process.on('exit', () => {
      try {
        if (readFileSync(path, 'utf8') === own) replaceNow(path, JSON.stringify({ ...holder, ended: true }), 0o600);
      } catch {
        // There is nobody left to tell.
      }
    });
  }

  /** The disk may take something by now, and others who can write there must know of this one first. */
  const holdLate = () =>
    inTurn(async () => {
      if (isHeld) return;
      const now = await textAt(path);
      // A folder that is away for a moment is not begun anew.
      if (now === undefined && before !== undefined) return;
      if (now !== before) return lost();
      await hold().catch((error: unknown) => {
        if (error instanceof HeldElsewhere) lost();
      });
    });

  /** Until the file is another one, or has gone. It is renewed meanwhile. */
  async function stayThere(): Promise<void> {
    let renewed = Date.now();
    for (let misses = 0; misses < MISSES_BEFORE_ENDING;) {
      await sleep(CHECKED_MS, undefined, { ref: false });
      await holdLate();
      const text = isHeld ? own : before;
      if (text === undefined) continue;
      // Mostly it is only read: a disk that is written to all the time never rests.
      const isDue = isHeld && Date.now() > renewed + RENEWED_MS;
      try {
        const found = isDue ? await renew(path, own) : await readFile(path, 'utf8');
        if (found !== text && found !== own) return;
        misses = 0;
        if (isDue) renewed = Date.now();
      } catch (error) {
        // A disk that takes nothing more still holds everything.
        if ((error as NodeJS.ErrnoException).code === 'ENOENT') misses++;
      }
    }
  }

  try {
    await hold();
  } catch (error) {
    if (error instanceof HeldElsewhere) throw error;
    // On a full or protected disk there is still everything to hear.
    refuse(await heldElsewhere(folder));
    workIn({ folder, mark: before === undefined ? undefined : { path, texts: [before, own] }, hold: holdLate });
  }
  void stayThere().then(lost);
}

/** Writes the text once more where it still stands. Gives what was found. */
async function renew(path: string, text: string): Promise<string> {
  const file = await open(path, 'r+');
  try {
    const found = await file.readFile('utf8');
    if (found === text) await file.write(text, 0);
    return found;
  } finally {
    await file.close();
  }
}

const textAt = (path: string) => readFile(path, 'utf8').catch(() => undefined);
