import * as v from 'valibot';
import { anyRecord } from '#shared/utils/stored.ts';
import { explainingFullDisk } from './full-disk.ts';
import { openDatabase } from './indexed-db.ts';
import type { DatabaseName } from './stored-keys.ts';

const revision = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
export const isRevision = (value: unknown): value is number => v.is(revision, value);

/** A document that grows with a manuscript, as it lies in the indexed database. */
const durableRecord = v.object({
  schema: v.literal(1),
  /** Counts up with every change, so that of two copies the newer is known. */
  revision: v.optional(revision),
  payload: anyRecord,
});
export type LongformDurableRecord = v.InferOutput<typeof durableRecord>;

/** Keeps one large record. Every call ends only when the database has it safe. */
export interface LongformStore {
  read(): Promise<LongformDurableRecord | null>;
  write(record: LongformDurableRecord): Promise<void>;
  /** Puts another in its place, as nobody has written meanwhile. Where `edit` fails, it stays. */
  change(edit: (record: LongformDurableRecord | null) => LongformDurableRecord): Promise<void>;
  clear(): Promise<void>;
}

export const LONGFORM_DB_NAME = 'kestrane.longform';
const OBJECT_STORE = 'documents';
const RECORD_KEY = 'workspace';

function checkRecord(value: unknown): LongformDurableRecord | null {
  if (value === undefined) return null;
  if (!v.is(durableRecord, value)) throw new DOMException('The stored document is damaged', 'DataError');
  return value;
}

export function createIndexedDbLongformStore(
  factory?: () => IDBFactory | undefined,
  databaseName: DatabaseName = LONGFORM_DB_NAME,
): LongformStore {
  const { run } = explainingFullDisk(openDatabase(databaseName, [OBJECT_STORE], factory));
  return {
    read: async () => checkRecord(await run<unknown>('readonly', (store) => store(OBJECT_STORE).get(RECORD_KEY))),
    async write(record) {
      await run('readwrite', (store) => store(OBJECT_STORE).put(record, RECORD_KEY));
    },
    async change(edit) {
      await run<unknown>(
        'readwrite',
        (store) => store(OBJECT_STORE).get(RECORD_KEY),
        (found, store) => store(OBJECT_STORE).put(edit(checkRecord(found)), RECORD_KEY),
      );
    },
    async clear() {
      await run('readwrite', (store) => store(OBJECT_STORE).delete(RECORD_KEY));
    },
  };
}
