import { createHash } from 'node:crypto';
import { isAbsolute } from 'node:path';
import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { wholeOrNull } from '#shared/utils/stored.ts';
import type { Off, ScopedAccess } from '#shell/port.ts';

const records = v.pipe(
  v.array(
    v.object({
      id: v.pipe(v.string(), v.regex(/^[\da-f]{64}$/)),
      bookmark: v.pipe(v.string(), v.nonEmpty()),
    }),
  ),
  v.check((list) => new Set(list.map(({ id }) => id)).size === list.length),
);
type BookmarkRecord = v.InferOutput<typeof records>[number];

const NO_AUTHORIZATION = 'The selected file did not include sandbox authorization';

/** Keeps the folders that the user chose available, now and after each start. */
export class DirectoryBookmarks {
  /** Null: there is one, and it makes no sense. */
  readonly #file: JsonFile<BookmarkRecord[] | null | undefined>;
  readonly #access: Pick<ScopedAccess, 'begin'>;
  #records = new Map<string, string>();
  readonly #leases = new Map<string, Off>();

  constructor(file: string, access: Pick<ScopedAccess, 'begin'>) {
    this.#file = hostFile(file, wholeOrNull(records));
    this.#access = access;
  }

  /** Begins access for everything stored. What could not be restored is named, and stays stored. */
  restore(): string[] {
    let stored: BookmarkRecord[] | null | undefined;
    try {
      stored = this.#file.read();
    } catch {
      stored = null;
    }
    if (stored === null) return ['authorization_store_invalid'];
    const problems: string[] = [];
    for (const { id, bookmark } of stored ?? []) {
      this.#records.set(id, bookmark);
      try {
        this.#leases.set(id, this.#access.begin(bookmark));
      } catch {
        problems.push(id);
      }
    }
    return problems;
  }

  /** The old access ends only when the new one is held and stored. */
  retain(path: string, bookmark: string | undefined): void {
    if (!bookmark || !isAbsolute(path)) throw new Error(NO_AUTHORIZATION);
    const id = createHash('sha256').update(path).digest('hex');
    const end = this.#access.begin(bookmark);
    try {
      const records = new Map(this.#records).set(id, bookmark);
      this.#file.writeNow([...records].map(([id, bookmark]): BookmarkRecord => ({ id, bookmark })));
      this.#records = records;
    } catch (error) {
      end();
      throw error;
    }
    this.#leases.get(id)?.();
    this.#leases.set(id, end);
  }

  close(): void {
    for (const end of this.#leases.values()) end();
    this.#leases.clear();
  }
}

/** How file services hold on to what the user picked. Without a sandbox there is nothing to hold. */
export interface PickedFiles {
  /** Keeps a chosen folder or program available until the quit and after the next start. */
  retain(path: string): void;
  /** Holds the access to a picked file while the operation runs. */
  during<Result>(path: string, operation: () => Promise<Result>): Promise<Result>;
  close(): void;
}

export const UNSCOPED_FILES: PickedFiles = {
  retain() {},
  during: (_path, operation) => operation(),
  close() {},
};

export function restoreScopedFiles(file: string, access: ScopedAccess): PickedFiles {
  const folders = new DirectoryBookmarks(file, access);
  if (folders.restore().length > 0)
    console.warn('[main] Sandbox folder authorization needs renewal for a previously selected directory');
  return {
    retain: (path) => folders.retain(path, access.bookmarkOf(path)),
    async during(path, operation) {
      const bookmark = access.bookmarkOf(path);
      if (!bookmark) throw new Error(NO_AUTHORIZATION);
      const end = access.begin(bookmark);
      try {
        return await operation();
      } finally {
        end();
      }
    },
    close: () => folders.close(),
  };
}
