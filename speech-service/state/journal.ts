import { appendFileSync, mkdirSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

const LARGEST = 5 * 2 ** 20;

/** `kestrane.log`: what the service did, without what anybody wrote or said. */
export class Journal {
  readonly path: string;

  constructor(dataDir: string) {
    mkdirSync(dataDir, { recursive: true });
    this.path = join(dataDir, 'kestrane.log');
    if ((statSync(this.path, { throwIfNoEntry: false })?.size ?? 0) > LARGEST) renameSync(this.path, `${this.path}.1`);
  }

  write(line: string) {
    try {
      appendFileSync(this.path, `${new Date().toISOString()} ${line}\n`);
    } catch {
      // A full disk must not end the work that the line was about.
    }
  }

  async tail(count: number) {
    const content = await readFile(this.path, 'utf8').catch(() => '');
    return content.split(/(?<=\n)/).slice(-count);
  }

  clear = () => writeFileSync(this.path, '');
}
