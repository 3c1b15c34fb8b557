import { isRecord } from '#shared/utils/parse-record.ts';
import { sameJson } from '#shared/utils/same-json.ts';
import { localStore } from './local-store.ts';
import { notifyStorageKey } from './on-storage-key.ts';
import type { StoredKey } from './stored-keys.ts';

interface SyncedStorageOptions {
  /** The area to watch. */
  storage?: Storage;
  keys: readonly string[];
  /** Hold plain text; all others hold JSON. */
  rawKeys?: readonly string[] | undefined;
  /** Hold records of which only some fields are shared. */
  partialKeys?: readonly string[] | undefined;
  /** Told of what the page has written; null when it was removed. */
  post: (key: string, value: unknown) => Promise<unknown>;
}

/**
 * Hears of every write to local storage, whoever makes it. The area's own object can't be changed for that, since it
 * would keep the change as an item: its type can, and tells the areas apart.
 */
export function installSyncedStorage({
  storage = localStorage,
  keys: listed,
  rawKeys = [],
  partialKeys = [],
  post,
}: SyncedStorageOptions) {
  const keys = new Set(listed as readonly StoredKey[]);
  const { setItem, removeItem } = Object.getOwnPropertyDescriptors(Storage.prototype);
  let applying = false;

  /** Undefined when the text is broken. */
  function decode(key: string, text: string | null): unknown {
    if (text === null || rawKeys.includes(key)) return text;
    try {
      return JSON.parse(text);
    } catch {
      return undefined;
    }
  }

  const read = (key: StoredKey) => decode(key, localStore.getItem(key));

  function tell(area: Storage, key: string, text: string | null): void {
    if (area !== storage || applying || !keys.has(key as StoredKey)) return;
    const value = decode(key, text);
    if (value !== undefined) post(key, value).catch(() => undefined);
  }

  Storage.prototype.setItem = function (key: string, text: string) {
    setItem.value!.call(this, key, text);
    tell(this, key, String(text));
  };
  Storage.prototype.removeItem = function (key: string) {
    removeItem.value!.call(this, key);
    tell(this, key, null);
  };

  /** What there is to write of a value from another device. */
  function received(key: string, value: unknown, present: unknown): unknown {
    if (value === null || value === undefined) return null;
    if (rawKeys.includes(key)) return typeof value === 'string' ? value : JSON.stringify(value);
    return partialKeys.includes(key) && isRecord(value) && isRecord(present) ? { ...present, ...value } : value;
  }

  function write(key: StoredKey, value: unknown): void {
    if (value === null) localStore.removeItem(key);
    else localStore.setShared(key, rawKeys.includes(key) ? (value as string) : JSON.stringify(value));
  }

  return {
    /** Writes what comes from another device, and tells the page's stores alone. Fails when there is no room for it. */
    apply(name: string, value: unknown): void {
      const key = name as StoredKey;
      if (!keys.has(key)) return;
      const present = read(key);
      const next = received(key, value, present);
      if (sameJson(present, next)) return;
      applying = true;
      try {
        write(key, next);
      } finally {
        applying = false;
      }
      notifyStorageKey(key);
    },

    /** null where there is nothing; undefined when it can't be read. */
    read,

    /** All that is there and can be read. */
    snapshot: (): [key: StoredKey, value: unknown][] =>
      [...keys]
        .map((key): [StoredKey, unknown] => [key, read(key)])
        .filter(([, value]) => value !== null && value !== undefined),

    uninstall: (): void => void Object.defineProperties(Storage.prototype, { setItem, removeItem }),
  };
}
