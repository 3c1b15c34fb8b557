import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join } from 'node:path';
import * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readAs } from '#shared/utils/stored.ts';

/** A speech backend ends with it when another computer has its data folder, or another folder is in its place. */
export const FOLDER_TAKEN = 79;
/** And with this when another backend on the same computer works there. */
export const FOLDER_SHARED = 80;

/** Whoever keeps a data folder renews the file so often. */
export const RENEWED_MS = 30_000;
/** So long after that a computer that went without a word holds it no more. */
const HELD_MS = 100_000;

const holder = v.object({
  machine: v.string(),
  /** As people call it. */
  computer: v.string(),
  /** Of each run another one. */
  run: v.string(),
  /** It has ended, and said so. */
  ended: v.boolean(),
});
export type Holder = v.InferOutput<typeof holder>;

/** Lies in a data folder and names who works in it, for other computers to see. */
export const holderIn = (folder: string): string => join(folder, 'in-use.json');

/** Copies of one computer share its number, so the name counts too. */
export function thisComputer(): Pick<Holder, 'machine' | 'computer'> {
  const computer = hostname();
  return { computer, machine: createHash('sha256').update(`${numberOfMachine()} ${computer}`).digest('hex') };
}

function numberOfMachine() {
  try {
    return readFileSync('/etc/machine-id', 'utf8').trim();
  } catch {
    // Other systems have none.
    return '';
  }
}

/**
 * The name of another computer that works in this folder. `now`: by the clock of the folder's own disk, for those of two
 * computers may differ.
 */
export async function heldElsewhere(folder: string, now = Date.now()): Promise<string | undefined> {
  const path = holderIn(folder);
  try {
    const found = readAs(holder, valueIn(await readFile(path, 'utf8')));
    if (!found || found.ended || found.machine === thisComputer().machine) return undefined;
    // Also one from the future, as of before the clock was set.
    return Math.abs(now - (await stat(path)).mtimeMs) < HELD_MS ? found.computer : undefined;
  } catch {
    return undefined;
  }
}
