import { appendFileSync, chmodSync, mkdirSync, readFileSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const LARGEST = 5 * 2 ** 20;

/** `kestrane.log`: what the service did, without what anybody wrote or said. */
export class Journal {
  readonly path: string;

  constructor(dataDir: string) {
    mkdirSync(dataDir, { recursive: true, mode: 0o700 });
    closeToOthers(dataDir);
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

  lastLines(count: number) {
    const content = readFileSync(this.path, { encoding: 'utf8', flag: 'a+' });
    return content.split(/(?<=\n)/).slice(-count);
  }

  /** In milliseconds, before this run wrote anything. */
  get lastWrite() {
    return statSync(this.path, { throwIfNoEntry: false })?.mtimeMs;
  }

  clear = () => writeFileSync(this.path, '');
}

/** What people say and dub is nothing for the other accounts of a machine. */
function closeToOthers(folder: string) {
  try {
    chmodSync(folder, 0o700);
  } catch {
    // Some drives know no rights, and some folders belong to somebody else.
  }
}
