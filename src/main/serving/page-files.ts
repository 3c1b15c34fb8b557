import { createReadStream } from 'node:fs';
import { open, readdir, type FileHandle } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { pageFileHeaders } from '#shared/utils/page-file-headers.ts';
import { pageFileNames } from '#shared/utils/page-file-names.ts';
import { streamBody } from './stream-body.ts';

export const plainAnswer = (status: number, text: string) =>
  new Response(text, { status, headers: { 'content-type': 'text/plain; charset=utf-8' } });

/** The files that the page in the window is made of. */
export class PageFiles {
  readonly #root: string;
  readonly #kept = new Map<string, FileHandle>();
  #keeps = false;

  constructor(folder: string) {
    this.#root = resolve(folder);
  }

  /**
   * Goes on with these files until the application ends, also when an update takes them away or lays others in their
   * place: the page fetches most of its parts only when somebody opens them. An open file outlasts its name.
   */
  async keep(): Promise<void> {
    if (this.#keeps) return;
    this.#keeps = true;
    for (const entry of await readdir(this.#root, { recursive: true, withFileTypes: true })) {
      const path = join(entry.parentPath, entry.name);
      if (entry.isFile()) this.#kept.set(path, await open(path));
    }
  }

  /** Answers one path of the page from its folder, never from outside it. */
  async answer(pathname: string): Promise<Response> {
    const names = pageFileNames(pathname);
    if (names.length === 0) return plainAnswer(400, 'Bad request');
    for (const name of names) {
      const answer = await this.#read(join(this.#root, name));
      if (answer) return answer;
    }
    return plainAnswer(404, 'Not found');
  }

  async #read(path: string): Promise<Response | undefined> {
    const kept = this.#kept.get(path);
    const file = kept ?? (await open(path).catch(() => undefined));
    const facts = await file?.stat();
    if (!file || !facts?.isFile()) {
      await file?.close();
      return undefined;
    }
    // Several may read a kept file at once, each from its beginning.
    const stream = kept ? createReadStream(path, { fd: kept.fd, start: 0, autoClose: false }) : file.createReadStream();
    return new Response(streamBody(stream), {
      headers: { ...pageFileHeaders(path), 'content-length': String(facts.size) },
    });
  }
}
