/*
 * Lists the finished files of registered folders and uploads single ones as multipart forms.
 * `register` trades a path for a random token, which `scan` and `enqueue` both need to find the
 * folder again in a map held only in memory. `enqueue` takes a name with its expected size and
 * mtime, in the form that `scan` reports them, and compares them with the opened file before
 * anything is sent. The body is streamed from that same handle, so a file renamed into its place
 * meanwhile isn't sent instead.
 */
import { randomUUID } from 'node:crypto';
import { constants } from 'node:fs';
import { open, readdir, lstat, type FileHandle } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { Readable } from 'node:stream';
import { openHttp } from '#node/http/open-http.ts';
import type { WatchEntry, WatchSelection } from '#shared/wire/desktop.ts';
import { addressOf } from '#shared/wire/request.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import * as batchRoutes from '#shared/wire/routes/batch.ts';
import { filesBeingWritten } from './files-being-written.ts';

/** As the application asks for it. */
export interface WatchedUpload {
  backend_url: string;
  authorization: string | null;
  token: string;
  name: string;
  expected_size: number;
  expected_mtime: number;
  langs: readonly string[];
  voice_id: string | null;
  preserve_bg: boolean;
}

interface WatchedFolder {
  path: string;
  /** The files of the last listing, as they were. */
  listed: ReadonlySet<string>;
}

/**
 * No file name can hold a NUL, so the parts can't run together.
 */
const stateOf = ({ name, size, mtime }: WatchEntry) => `${name}\0${size}\0${mtime}`;

/** Folders that a person has picked, known to the application only by a token. */
export class WatchedFolders {
  readonly #folders = new Map<string, WatchedFolder>();

  async register(path: string): Promise<WatchSelection> {
    // Rejects for a path that can't be listed, before a token exists for it.
    await readdir(path);
    const token = randomUUID();
    this.#folders.set(token, { path, listed: new Set() });
    return { token, path };
  }

  /** Leaves out what is still being written. */
  async scan(token: string): Promise<WatchEntry[]> {
    const folder = this.#folder(token);
    const { path, listed } = folder;
    const found = await Promise.all((await readdir(path)).map((name) => entryOf(path, name)));
    const entries = found.filter((entry) => entry !== undefined);
    // To look through all programs costs too much to do it for nothing.
    const isChanged = entries.some((entry) => !listed.has(stateOf(entry)));
    const unfinished = isChanged ? filesBeingWritten(path) : new Set();
    const finished = entries.filter(({ name }) => !unfinished.has(name));
    // Files held back stay out of `listed`, so the next scan takes them for changed and looks
    // again, even if their size and mtime stand still.
    folder.listed = new Set(finished.map(stateOf));
    return finished;
  }

  async enqueue(upload: WatchedUpload): Promise<{ status: number }> {
    const { name } = upload;
    // `basename` turns "a/b.mp4" into "b.mp4", so a name with a folder in it differs and is
    // refused. It leaves ".." and "" as they are, hence their own tests.
    if (name !== basename(name) || name === '' || name === '..') throw new Error('This is no file of the folder');
    const file = await open(
      join(this.#folder(upload.token).path, name),
      constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0),
    );
    try {
      const { size, mtimeMs } = await file.stat();
      if (size !== upload.expected_size || Math.floor(mtimeMs) !== upload.expected_mtime) {
        throw new Error('The file has changed meanwhile');
      }
      // Without this `await`, the handle would be closed while the body is still being read from
      // it.
      return { status: await send(upload, file) };
    } finally {
      await file.close();
    }
  }

  #folder(token: string): WatchedFolder {
    const folder = this.#folders.get(token);
    if (folder === undefined) throw new Error('This folder is not watched');
    return folder;
  }
}

/** Undefined for whatever is no file, and for what has just gone. */
async function entryOf(folder: string, name: string): Promise<WatchEntry | undefined> {
  // `lstat` doesn't follow symbolic links, so they are no files here, in keeping with O_NOFOLLOW
  // in `enqueue`.
  const facts = await lstat(join(folder, name)).catch(() => undefined);
  return facts?.isFile() ? { name, size: facts.size, mtime: Math.floor(facts.mtimeMs) } : undefined;
}

type Form = AskedOf<typeof batchRoutes.enqueue>['form'];
const FILM = 'video' satisfies keyof Form;

async function send(upload: WatchedUpload, file: FileHandle): Promise<number> {
  const boundary = randomUUID();
  const field = (name: string, value: string) =>
    `--${boundary}\r\nContent-Disposition: form-data; name="${name}"\r\n\r\n${value}\r\n`;
  // A bare quote or line break would end the file name or its header early: `a"b.mp4` goes out as
  // `a%22b.mp4`.
  const quoted = upload.name.replaceAll('"', '%22').replaceAll('\r', '%0D').replaceAll('\n', '%0A');
  const wish: Omit<Form, typeof FILM> = {
    langs: upload.langs.join(','),
    ...(upload.voice_id && { voice_id: upload.voice_id }),
    preserve_bg: upload.preserve_bg,
  };
  const head = Buffer.from(
    Object.entries(wish)
      .map(([name, value]) => field(name, String(value)))
      .join('') +
      `--${boundary}\r\nContent-Disposition: form-data; name="${FILM}"; filename="${quoted}"\r\n` +
      'Content-Type: application/octet-stream\r\n\r\n',
  );
  const tail = Buffer.from(`\r\n--${boundary}--\r\n`);
  // `end` is inclusive: 10 bytes are 0 to 9, and an empty file would give -1, so it skips the
  // stream. Closing is left to `enqueue`.
  async function* body() {
    yield head;
    // A file that grows from now on is sent as it was.
    if (upload.expected_size > 0)
      yield* file.createReadStream({ start: 0, end: upload.expected_size - 1, autoClose: false });
    yield tail;
  }
  // The announced length counts on exactly `expected_size` bytes between head and tail.
  const answer = await openHttp(new URL(addressOf(batchRoutes.enqueue), upload.backend_url), {
    method: 'POST',
    headers: new Headers({
      'content-type': `multipart/form-data; boundary=${boundary}`,
      'content-length': String(head.length + upload.expected_size + tail.length),
      ...(upload.authorization ? { authorization: upload.authorization } : {}),
    }),
    body: Readable.from(body()),
    redirects: 'refuse',
  });
  // Only the status matters, but an unread answer would hold up its connection.
  answer.resume();
  return answer.statusCode ?? 0;
}
