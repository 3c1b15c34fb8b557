import { isRecord } from '#shared/utils/parse-record.ts';
import { readDraft, writeDraft } from './local-store.ts';
import { cutIntoParts, partSize, type Long, type Part, type Parted } from './parts.ts';
import type { DraftKey, PartKey } from './stored-keys.ts';

/** Together with the disk's own time less than a second. */
const QUIET_MS = 250;
const MAXIMUM_MS = 750;

/** What lies under the document's own key. */
interface Index {
  fields: Record<string, unknown>;
  /** The long fields, by the ids of their parts. */
  parts: Record<string, { isText: boolean; ids: number[] }>;
}

const isLong = (value: unknown): value is Long =>
  (typeof value === 'string' || Array.isArray(value)) && value.length > partSize(value);

/** A piece of a text keeps all of that text in memory; its copy doesn't. `structuredClone` takes five times as long. */
const copyOf = (piece: string): string => JSON.parse(JSON.stringify(piece)) as string;

const openDocuments = new Set<() => void>();
/** Writes out what documents hold back. */
export const flushDocuments = (): void => openDocuments.forEach((flush) => flush());

/**
 * A document of any size that changes with every key press. It is written a little later, and of its long texts and
 * lists only the parts that have changed: what is typed costs the same in a note and in a novel. Whatever is in its
 * lists is replaced, never changed in place.
 */
export function keptDocument<Document extends object>(key: DraftKey) {
  const onDisk = new Map<string, Parted>();
  let lastId = 0;
  let isKept = false;
  let waiting: (() => Document) | null = null;
  let quiet: ReturnType<typeof setTimeout> | undefined;
  let latest: ReturnType<typeof setTimeout> | undefined;
  const partKey = (id: number): PartKey => `${key}/${id}`;

  /** As it was last written; undefined before that. What isn't in parts comes as it is. */
  function read(): unknown {
    const index = readDraft(key) as Index | undefined;
    if (!isRecord(index) || !isRecord(index.fields) || !isRecord(index.parts)) return index;
    isKept = true;
    const document = { ...index.fields };
    for (const [field, { isText, ids }] of Object.entries(index.parts)) {
      const contents = ids.map((id) => (readDraft(partKey(id)) ?? []) as unknown[]);
      const value = isText ? contents.flat().join('') : contents.flat();
      const lengths = contents.map((content) => (isText ? content.join('') : content).length);
      onDisk.set(field, { value, parts: ids.map((id, at) => ({ id, length: lengths[at]! })) });
      lastId = Math.max(lastId, ...ids);
      document[field] = value;
    }
    return document;
  }

  function writeLong(field: string, value: Long): readonly Part[] {
    const known = onDisk.get(field) ?? { value: '', parts: [] };
    if (known.value === value) return known.parts;
    const parts = cutIntoParts(known, value, () => ++lastId);
    const gone = new Set(known.parts);
    let start = 0;
    for (const part of parts) {
      const content = value.slice(start, (start += part.length));
      if (!gone.delete(part)) writeDraft(partKey(part.id), typeof content === 'string' ? [copyOf(content)] : content);
    }
    for (const { id } of gone) writeDraft(partKey(id), null);
    onDisk.set(field, { value, parts });
    return parts;
  }

  function flush(): void {
    clearTimeout(quiet);
    clearTimeout(latest);
    latest = undefined;
    const document = waiting?.();
    waiting = null;
    // Work that was cleared away since stays away: the page is about to be loaded anew.
    if (!document || (isKept && !readDraft(key))) return;
    isKept = true;
    const index: Index = { fields: {}, parts: {} };
    for (const [field, value] of Object.entries(document) as [string, unknown][]) {
      if (isLong(value)) {
        const ids = writeLong(field, value).map(({ id }) => id);
        index.parts[field] = { isText: typeof value === 'string', ids };
      } else {
        for (const { id } of onDisk.get(field)?.parts ?? []) writeDraft(partKey(id), null);
        onDisk.delete(field);
        index.fields[field] = value;
      }
    }
    writeDraft(key, index);
  }

  /** `current` is asked when it is written. */
  function save(current: () => Document): void {
    openDocuments.add(flush);
    waiting = current;
    clearTimeout(quiet);
    quiet = setTimeout(flush, QUIET_MS);
    latest ??= setTimeout(flush, MAXIMUM_MS);
  }

  return { read, save, flush };
}
