import { open, rm, stat, writeFile, type FileHandle } from 'node:fs/promises';
import * as v from 'valibot';
import { readJson } from '#node/files/read-json.ts';
import { renameWithRetry } from '#node/files/rename-with-retry.ts';
import { soundList } from '#shared/utils/stored.ts';

/** What a download must have in common with the one before, so that it can go on with what is there. */
const downloadKey = v.object({ url: v.string(), sha256: v.string(), size: v.number(), chunkBytes: v.number() });
export type DownloadKey = v.InferOutput<typeof downloadKey>;

const downloadState = v.object({
  ...downloadKey.entries,
  /** The segments that have arrived. */
  done: soundList(v.pipe(v.number(), v.integer())),
});

/** A file that arrives in segments, in any order. Those that have arrived outlive the process. */
export class PartialFile {
  readonly #dest: string;
  readonly #key: DownloadKey;
  readonly #handle: FileHandle;
  readonly #done: Set<number>;
  #saving: Promise<void> | undefined;
  #changed = false;

  private constructor(dest: string, key: DownloadKey, handle: FileHandle, done: readonly number[]) {
    this.#dest = dest;
    this.#key = key;
    this.#handle = handle;
    this.#done = new Set(done);
  }

  static async open(dest: string, key: DownloadKey): Promise<PartialFile> {
    const done = await finishedSegments(dest, key);
    const handle = await open(`${dest}.part`, done ? 'r+' : 'w+');
    const file = new PartialFile(dest, key, handle, done ?? []);
    if (!done) {
      try {
        await handle.truncate(key.size);
      } catch (error) {
        await handle.close();
        throw error;
      }
      await file.#save();
    }
    return file;
  }

  has(segment: number): boolean {
    return this.#done.has(segment);
  }

  /** Where the segment that has the byte at `position` ends; `position` itself while it is missing. */
  arrivedFrom(position: number): number {
    const { size, chunkBytes } = this.#key;
    const segment = Math.floor(position / chunkBytes);
    return this.#done.has(segment) ? Math.min((segment + 1) * chunkBytes, size) : position;
  }

  async read(into: Buffer, position: number): Promise<Buffer> {
    const { bytesRead } = await this.#handle.read(into, 0, into.length, position);
    if (bytesRead === 0) throw new Error('The download was cut short on the disk');
    return into.subarray(0, bytesRead);
  }

  async write(bytes: Buffer, position: number): Promise<void> {
    // A disk that is nearly full takes a part of them without an error.
    for (let written = 0; written < bytes.length;)
      written += (await this.#handle.write(bytes, written, bytes.length - written, position + written)).bytesWritten;
  }

  finish(segment: number): void {
    this.#done.add(segment);
    void this.#save();
  }

  async close(): Promise<void> {
    await this.#handle.close();
    await this.#saving;
  }

  /** The whole file takes its place. */
  async complete(): Promise<void> {
    await renameWithRetry(`${this.#dest}.part`, this.#dest);
    await rm(stateOf(this.#dest), { force: true });
  }

  async discard(): Promise<void> {
    await rm(`${this.#dest}.part`, { force: true });
    await rm(stateOf(this.#dest), { force: true });
  }

  #save(): Promise<void> {
    this.#changed = true;
    this.#saving ??= this.#write().finally(() => (this.#saving = undefined));
    return this.#saving;
  }

  async #write(): Promise<void> {
    const path = stateOf(this.#dest);
    while (this.#changed) {
      this.#changed = false;
      const done = [...this.#done].toSorted((one, other) => one - other);
      try {
        // Not flushed to the disk each time: the hash finds out in the end if a power cut has made this untrue.
        await writeFile(
          `${path}.new`,
          JSON.stringify({ ...this.#key, done } satisfies v.InferOutput<typeof downloadState>),
        );
        await renameWithRetry(`${path}.new`, path);
      } catch {
        // Then more has to be fetched again, should this be cut off.
      }
    }
  }
}

const stateOf = (dest: string) => `${dest}.part.json`;

/** Undefined when there is nothing to go on with. */
async function finishedSegments(dest: string, key: DownloadKey): Promise<number[] | undefined> {
  const state = readJson(stateOf(dest), downloadState);
  const isSame = (Object.keys(key) as (keyof DownloadKey)[]).every((field) => state?.[field] === key[field]);
  const data = await stat(`${dest}.part`).catch(() => undefined);
  return isSame && data?.size === key.size ? state?.done : undefined;
}
