import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { createTurns } from '#shared/utils/in-turn.ts';
import { renameSyncWithRetry } from './rename-with-retry.ts';
import { replaceFile } from './replace-file.ts';

const PRIVATE_FILE = 0o600;
const FOLDER = { recursive: true, mode: 0o700 };

/** A small file that the host keeps for itself: private to its user, and written whole or not at all. */
export class JsonFile {
  readonly path: string;
  readonly #indent: number;
  readonly #inTurn = createTurns();

  /** Without an indent everything stands in one line. */
  constructor(path: string, indent = 2) {
    this.path = path;
    this.#indent = indent;
  }

  /** Undefined when nothing is stored. Throws when what is there cannot be read or understood. */
  read(): unknown {
    let text: string;
    try {
      text = readFileSync(this.path, 'utf8');
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
      throw error;
    }
    return text.trim() ? (JSON.parse(text) as unknown) : undefined;
  }

  /** The value as it is now; of several writes the last one stays. */
  write(value: unknown): Promise<void> {
    const text = this.#text(value);
    return this.#inTurn(async () => {
      await mkdir(dirname(this.path), FOLDER);
      await replaceFile(this.path, text, { mode: PRIVATE_FILE });
    });
  }

  /** Also waits for writes that were asked for before. */
  remove(): Promise<void> {
    return this.#inTurn(() => rm(this.path, { force: true }));
  }

  /** Holds up the host until it is done: for what must be on the disk even if the process ends right after. */
  writeNow(value: unknown): void {
    const sibling = `${this.path}.${process.pid}.tmp`;
    mkdirSync(dirname(this.path), FOLDER);
    try {
      writeFileSync(sibling, this.#text(value), { mode: PRIVATE_FILE, flush: true });
      renameSyncWithRetry(sibling, this.path);
    } catch (error) {
      rmSync(sibling, { force: true });
      throw error;
    }
  }

  #text(value: unknown): string {
    return `${JSON.stringify(value, null, this.#indent)}\n`;
  }
}
