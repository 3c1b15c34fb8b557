import { parseRecord } from '#shared/utils/parse-record.ts';
import type { ResetScope } from '#shared/wire/maintenance.ts';
import { getBridge } from '../bridge.ts';
import { flushLocalStore, localStore, writeDraft } from './local-store.ts';
import { flushPendingWrites } from './page-storage.ts';
import { storedKeys, type DatabaseName, type DraftKey, type StoredKey, type StoredRow } from './stored-keys.ts';

function keysOf(rows: Record<string, StoredRow>, scope: ResetScope): string[] {
  return Object.keys(rows).filter((key) => rows[key]!.reset.includes(scope));
}

/** A star stands for any text: what is stored tells which. */
function textsOf(row: string): StoredKey[] {
  const [start = '', end] = row.split('*');
  const keys =
    end === undefined ? [row] : localStore.keys().filter((key) => key.startsWith(start) && key.endsWith(end));
  return keys as StoredKey[];
}

function clearText(key: StoredKey, scope: ResetScope, { work }: StoredRow) {
  const stays = ([field]: [string, unknown]) => work?.includes(field) === (scope !== 'content');
  const kept = work ? Object.entries(parseRecord(localStore.getItem(key))).filter(stays) : [];
  if (kept.length > 0) localStore.setItem(key, JSON.stringify(Object.fromEntries(kept)));
  else localStore.removeItem(key);
}

const deleteDatabase = (name: string) =>
  new Promise<void>((resolve, reject) => {
    const request = indexedDB.deleteDatabase(name);
    request.onsuccess = () => resolve();
    request.onerror = () => reject(request.error ?? new DOMException('Database removal failed', 'UnknownError'));
  });

/**
 * Removes from the disk all that the page keeps of a scope, also with the host, and ends when it is gone. What the page
 * holds in memory stays as it is: load the page anew afterwards.
 */
export async function clearStored(scope: ResetScope): Promise<void> {
  // What is written later than it changes would come back.
  flushPendingWrites();
  // First, or the books that they have would be taken for lost.
  if (scope === 'content') await getBridge()?.books.removeCopies();
  const texts: Record<string, StoredRow> = storedKeys.texts;
  for (const row of keysOf(texts, scope)) for (const key of textsOf(row)) clearText(key, scope, texts[row]!);
  for (const key of keysOf(storedKeys.drafts, scope) as DraftKey[]) writeDraft(key, null);
  await Promise.all((keysOf(storedKeys.databases, scope) as DatabaseName[]).map(deleteDatabase));
  await flushLocalStore();
}
