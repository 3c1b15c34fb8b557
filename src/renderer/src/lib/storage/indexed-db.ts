import type { DatabaseName } from './stored-keys.ts';

export interface Database {
  /**
   * One transaction. It has ended only when its changes are safe on the disk. `next` writes what follows from the result,
   * before any other window can write; where that fails, nothing has changed.
   */
  run: <Result>(
    mode: IDBTransactionMode,
    action: (store: StoreOf) => IDBRequest<Result>,
    next?: (result: Result, store: StoreOf) => void,
  ) => Promise<Result>;
}

/** The message of a call that another connection keeps from opening the database. */
export const DATABASE_BLOCKED = 'Database open blocked';

type StoreOf = (name: string) => IDBObjectStore;

/** A database of the page, opened when it is first asked and again whenever it was closed. */
export function openDatabase(
  name: DatabaseName,
  stores: readonly string[],
  factory: () => IDBFactory | undefined = () => globalThis.indexedDB,
): Database {
  let opening: Promise<IDBDatabase> | null = null;

  function open(): Promise<IDBDatabase> {
    const attempt = new Promise<IDBDatabase>((resolve, reject) => {
      const databases = factory();
      if (!databases) throw new DOMException('IndexedDB unavailable', 'NotSupportedError');
      const request = databases.open(name, 1);
      let blocked = false;
      request.onupgradeneeded = () => {
        const { result } = request;
        for (const store of stores) if (!result.objectStoreNames.contains(store)) result.createObjectStore(store);
      };
      request.onblocked = () => {
        blocked = true;
        reject(new DOMException(DATABASE_BLOCKED, 'InvalidStateError'));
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

  return {
    async run(mode, action, next) {
      const connection = (opening ??= open());
      const database = await connection;
      try {
        return await new Promise((resolve, reject) => {
          const transaction = database.transaction(stores, mode, { durability: 'strict' });
          const storeOf: StoreOf = (store) => transaction.objectStore(store);
          const request = action(storeOf);
          request.onerror = () => reject(request.error ?? new DOMException('Request failed', 'UnknownError'));
          transaction.onabort = () =>
            reject(transaction.error ?? new DOMException('Transaction aborted', 'AbortError'));
          transaction.onerror = () =>
            reject(transaction.error ?? new DOMException('Transaction failed', 'UnknownError'));
          transaction.oncomplete = () => resolve(request.result);
          if (next)
            request.onsuccess = () => {
              try {
                next(request.result, storeOf);
                transaction.commit();
              } catch (error) {
                reject(error as Error);
                transaction.abort();
              }
            };
          // By itself it would wait for a page that may be busy for seconds.
          else if (mode === 'readwrite') transaction.commit();
        });
      } catch (error) {
        if (error instanceof DOMException && error.name === 'InvalidStateError') {
          database.close();
          forget(connection);
        }
        throw error;
      }
    },
  };
}
