import { createHash } from 'node:crypto';
import { isAbsolute } from 'node:path';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import type { Off, ScopedAccess } from '#shell/port.ts';

interface BookmarkRecord {
  id: string;
  bookmark: string;
}

const NO_AUTHORIZATION = 'The selected file did not include sandbox authorization';

/** Keeps the folders that the user chose available, now and after each start. */
export class DirectoryBookmarks {
  readonly #file: JsonFile;
  readonly #access: Pick<ScopedAccess, 'begin'>;
  #records = new Map<string, string>();
  readonly #leases = new Map<string, Off>();

  constructor(file: string, access: Pick<ScopedAccess, 'begin'>) {
    this.#file = hostFile(file);
    this.#access = access;
  }

  /** Begins access for everything stored. What could not be restored is named, and stays stored. */
  restore(): string[] {
    let stored: BookmarkRecord[];
    try {
      stored = checkedRecords(this.#file.read() ?? []);
    } catch {
      return ['authorization_store_invalid'];
    }
    const problems: string[] = [];
    for (const { id, bookmark } of stored) {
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

function checkedRecords(value: unknown): BookmarkRecord[] {
  const records = value as Partial<Record<keyof BookmarkRecord, unknown>>[];
  const valid =
    Array.isArray(value) &&
    records.every(
      (record) =>
        typeof record?.id === 'string' &&
        /^[\da-f]{64}$/.test(record.id) &&
        typeof record.bookmark === 'string' &&
        record.bookmark !== '',
    ) &&
    new Set(records.map((record) => record.id)).size === records.length;
  if (!valid) throw new TypeError('Not a list of bookmarks');
  return records as BookmarkRecord[];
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
