import { mkdir, readFile, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { replaceFile } from '#node/files/replace-file.ts';
import { scrubSetupText } from './process-line.ts';

const MAX_CHARS = 262_144;
const HEAD_CHARS = 32_768;
const MAX_ENTRY_CHARS = 8192;
/** The most bytes that a whole log can have; a larger file is not one. */
const MAX_FILE_BYTES = 4 * MAX_CHARS;
const OMISSION = '\n[Earlier log lines omitted to limit file size]\n';
const NOT_PERSISTED = '[Could not persist setup log; exporting this session from memory]\n';

/** The first attempt and the latest events both say something; the middle goes. */
const bounded = (text: string): string =>
  text.length <= MAX_CHARS
    ? text
    : text.slice(0, HEAD_CHARS) + OMISSION + text.slice(HEAD_CHARS + OMISSION.length - MAX_CHARS);

/** The history of every install attempt, in one file of limited size that people can hand on. */
export class SetupLog {
  readonly #path: string;
  #text: string | undefined;
  #queue: string[] = [];
  #writing: Promise<void> | undefined;
  #persistenceFailed = false;

  constructor(path: string) {
    this.#path = path;
  }

  append(message: string, now = new Date()): void {
    this.#queue.push(`${now.toISOString()} ${scrubSetupText(message).slice(0, MAX_ENTRY_CHARS)}\n`);
    void this.flush();
  }

  /** Settles when everything appended so far is in the file, or was kept in memory because that failed. */
  flush(): Promise<void> {
    this.#writing ??= this.#write();
    return this.#writing;
  }

  async read(): Promise<string> {
    await this.flush();
    return (this.#persistenceFailed ? NOT_PERSISTED : '') + (this.#text ?? '');
  }

  async #write(): Promise<void> {
    // Waits in any case, so that `#writing` is set before the end clears it.
    let text = await (this.#text ?? this.#load());
    this.#text = text;
    while (this.#queue.length > 0) {
      text = bounded(text + this.#queue.splice(0).join(''));
      this.#text = text;
      try {
        await mkdir(dirname(this.#path), { recursive: true });
        await replaceFile(this.#path, text, { mode: 0o600 });
        this.#persistenceFailed = false;
      } catch {
        this.#persistenceFailed = true;
      }
    }
    this.#writing = undefined;
  }

  /** Cleaned again, because an older version may have cleaned less. */
  async #load(): Promise<string> {
    try {
      const facts = await stat(this.#path);
      if (!facts.isFile() || facts.size > MAX_FILE_BYTES) return '';
      const text = scrubSetupText(await readFile(this.#path, 'utf8'));
      return text && bounded(`${text}\n`);
    } catch {
      return '';
    }
  }
}
