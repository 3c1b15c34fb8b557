import { isRecord } from '#shared/utils/parse-record.ts';

/** A document that grows with a manuscript, as it lies in the indexed database. */
export interface LongformDurableRecord {
  schema: 1;
  /** Counts up with every change, so that of two copies the newer is known. */
  revision?: number;
  payload: Record<string, unknown>;
}

/** Keeps one large record. Every call ends only when the database has it safe. */
export interface LongformStore {
  read(): Promise<LongformDurableRecord | null>;
  write(record: LongformDurableRecord): Promise<void>;
  clear(): Promise<void>;
}

export const LONGFORM_DB_NAME = 'kestrane.longform';
const OBJECT_STORE = 'documents';
const RECORD_KEY = 'workspace';

export const isRevision = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;

function checkRecord(value: unknown): LongformDurableRecord | null {
  if (value === undefined) return null;
  const sound =
    isRecord(value) &&
    value['schema'] === 1 &&
    isRecord(value['payload']) &&
    (value['revision'] === undefined || isRevision(value['revision']));
  if (!sound) throw new DOMException('The stored document is damaged', 'DataError');
  return value as unknown as LongformDurableRecord;
}

export function createIndexedDbLongformStore(
  factory: () => IDBFactory | undefined = () => globalThis.indexedDB,
  databaseName = LONGFORM_DB_NAME,
): LongformStore {
  let opening: Promise<IDBDatabase> | null = null;

  function open(): Promise<IDBDatabase> {
    const attempt = new Promise<IDBDatabase>((resolve, reject) => {
      const databases = factory();
      if (!databases) throw new DOMException('IndexedDB unavailable', 'NotSupportedError');
      const request = databases.open(databaseName, 1);
      let blocked = false;
      request.onupgradeneeded = () => {
        if (!request.result.objectStoreNames.contains(OBJECT_STORE)) request.result.createObjectStore(OBJECT_STORE);
      };
      request.onblocked = () => {
        blocked = true;
        reject(new DOMException('Database open blocked', 'InvalidStateError'));
      };
      request.onerror = () => reject(request.error ?? new DOMException('Database open failed', 'UnknownError'));
      request.onsuccess = () => {
        const database = request.result;
        if (blocked) return database.close();
        // Another window wants to change or delete the database: the next call opens it again.
        database.onversionchange = () => {
          database.close();
          forget(attempt);
        };
        database.onclose = () => forget(attempt);
        resolve(database);
      };
    });
    attempt.catch(() => forget(attempt));
    return attempt;
  }

  function forget(attempt: Promise<IDBDatabase>): void {
    if (opening === attempt) opening = null;
  }

  async function run<Result>(
    mode: IDBTransactionMode,
    action: (documents: IDBObjectStore) => IDBRequest<Result>,
  ): Promise<Result> {
    const connection = (opening ??= open());
    const database = await connection;
    try {
      return await new Promise<Result>((resolve, reject) => {
        const transaction = database.transaction(OBJECT_STORE, mode);
        const request = action(transaction.objectStore(OBJECT_STORE));
        request.onerror = () => reject(request.error ?? new DOMException('Request failed', 'UnknownError'));
        transaction.onabort = () => reject(transaction.error ?? new DOMException('Transaction aborted', 'AbortError'));
        transaction.onerror = () => reject(transaction.error ?? new DOMException('Transaction failed', 'UnknownError'));
        transaction.oncomplete = () => resolve(request.result);
      });
    } catch (error) {
      if (error instanceof DOMException && error.name === 'InvalidStateError') {
        database.close();
        forget(connection);
      }
      throw error;
    }
  }

  return {
    read: async () => checkRecord(await run<unknown>('readonly', (documents) => documents.get(RECORD_KEY))),
    async write(record) {
      await run('readwrite', (documents) => documents.put(record, RECORD_KEY));
    },
    async clear() {
      await run('readwrite', (documents) => documents.delete(RECORD_KEY));
    },
  };
}
