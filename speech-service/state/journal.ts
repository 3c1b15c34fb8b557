import {
  appendFileSync,
  chmodSync,
  closeSync,
  existsSync,
  fstatSync,
  openSync,
  readSync,
  renameSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { makeFolderNow } from '#node/files/make-folder.ts';
import { withoutMarks } from '#shared/utils/held-together.ts';
import { withoutFileNames } from '#shared/utils/without-file-names.ts';

const LARGEST = 5 * 2 ** 20;
const BLOCK = 2 ** 16;
const LINE_END = 10;

/** `kestrane.log`: what the service did, without what anybody wrote or said. */
export class Journal {
  readonly path: string;

  constructor(dataDir: string) {
    makeFolderNow(dataDir);
    closeToOthers(dataDir);
    this.path = join(dataDir, 'kestrane.log');
    if ((statSync(this.path, { throwIfNoEntry: false })?.size ?? 0) > LARGEST) renameSync(this.path, `${this.path}.1`);
  }

  write(line: string) {
    try {
      makeFolderNow(dirname(this.path));
      appendFileSync(this.path, `${new Date().toISOString()} ${withoutFileNames(withoutMarks(line))}\n`);
    } catch {
      // A full disk must not end the work that the line was about.
    }
  }

  lastLines(count: number) {
    return endOf(this.path, count)
      .toString()
      .split(/(?<=\n)/)
      .filter(Boolean)
      .slice(-count);
  }

  /** In milliseconds, before this run wrote anything. */
  get lastWrite() {
    return statSync(this.path, { throwIfNoEntry: false })?.mtimeMs;
  }

  clear = () => writeFileSync(this.path, '');
}

/** At least the last lines of a file, which may have grown for weeks: the rest isn't read. */
function endOf(path: string, lines: number): Buffer {
  if (!existsSync(path)) return Buffer.alloc(0);
  const file = openSync(path, 'r');
  try {
    let end = Buffer.alloc(0);
    let ends = 0;
    for (let from = fstatSync(file).size; from > 0 && ends <= lines;) {
      const block = Buffer.alloc(Math.min(BLOCK, from));
      from -= block.length;
      readSync(file, block, 0, block.length, from);
      for (const byte of block) if (byte === LINE_END) ends++;
      end = Buffer.concat([block, end]);
    }
    return end;
  } finally {
    closeSync(file);
  }
}

/** What people say and dub is nothing for the other accounts of a machine. */
function closeToOthers(folder: string) {
  try {
    chmodSync(folder, 0o700);
  } catch {
    // Some drives know no rights, and some folders belong to somebody else.
  }
}
