import * as v from 'valibot';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { sameJson } from '#shared/utils/same-json.ts';
import { anyRecord, readAs, soundEntries, soundValues } from '#shared/utils/stored.ts';
import { partsOfDraft, readDraft, writeDraft } from './local-store.ts';
import { openDocuments } from './open-documents.ts';
import { cutIntoParts, partSize, type Long, type Parted } from './parts.ts';
import type { DraftKey, PartKey } from './stored-keys.ts';

/** Together with the disk's own time less than a second. */
const QUIET_MS = 250;
const MAXIMUM_MS = 750;

const partId = v.pipe(v.union([v.number(), v.string()]), v.transform(Number), v.integer());
/** A long field, by the ids of its parts. They lead to somebody's work, so whatever can be told of them counts. */
const longField = v.object({
  isText: v.pipe(v.optional(v.unknown(), false), v.transform(Boolean)),
  ids: soundEntries(partId),
});
type LongField = v.InferOutput<typeof longField>;
/** What lies under the document's own key. */
const documentIndex = v.object({ fields: anyRecord, parts: soundValues(longField) });
type Index = v.InferOutput<typeof documentIndex>;

const isLong = (value: unknown): value is Long =>
  (typeof value === 'string' || Array.isArray(value)) && value.length > partSize(value);

/** A piece of a text keeps all of that text in memory; its copy doesn't. `structuredClone` takes five times as long. */
const copyOf = (piece: string): string => JSON.parse(JSON.stringify(piece)) as string;

const isSame = (one: object, other: object = {}) =>
  Object.keys({ ...one, ...other }).every((field) => one[field as keyof object] === other[field as keyof object]);

const isSameField = (one: LongField, other: LongField) =>
  one.isText === other.isText && one.ids.length === other.ids.length && one.ids.every((id, at) => id === other.ids[at]);

/**
 * A document of any size that changes with every key press. It is written a little later, and of its long texts and
 * lists only the parts that have changed: what is typed costs the same in a note and in a novel. Whatever is in its
 * lists is replaced, never changed in place.
 */
export function keptDocument<Document extends object>(key: DraftKey) {
  const onDisk = new Map<string, Parted & { field: LongField }>();
  let lastId = 0;
  let isKept = false;
  let waiting: (() => Document) | null = null;
  let quiet: ReturnType<typeof setTimeout> | undefined;
  let latest: ReturnType<typeof setTimeout> | undefined;
  const partKey = (id: number): PartKey => `${key}/${id}`;
  // No two windows may give out the same.
  const nextId = () => (lastId = Math.max(lastId + 1, Date.now()));

  /** Another window has written this document since: its parts are no longer those that are known here. */
  let isForeign = false;
  const otherWindows = new BroadcastChannel(`ondrelle.kept.${key}`);
  otherWindows.onmessage = () => void (isForeign = true);

  /** As it was last written; undefined before that. What isn't in parts comes as it is. */
  function read(): unknown {
    const stored = readDraft(key);
    const index = readAs(documentIndex, stored);
    // A damaged index doesn't tell which parts it needs.
    if (sameJson(index?.parts, fieldsOf(stored)['parts'])) removeLeftParts(Object.values(index?.parts ?? {}));
    if (!index) return stored;
    isKept = true;
    const document = { ...index.fields };
    for (const [name, field] of Object.entries(index.parts)) {
      const { isText, ids } = field;
      const contents = ids.map((id) => (readDraft(partKey(id)) ?? []) as unknown[]);
      const value = isText ? contents.flat().join('') : contents.flat();
      const lengths = contents.map((content) => (isText ? content.join('') : content).length);
      onDisk.set(name, { value, field, parts: ids.map((id, at) => ({ id, length: lengths[at]! })) });
      lastId = Math.max(lastId, ...ids);
      document[name] = value;
    }
    return document;
  }

  /** A window that was closed after another one had written the document anew has left its own parts. */
  function removeLeftParts(fields: readonly LongField[]): void {
    const named = new Set(fields.flatMap(({ ids }) => ids.map(partKey)));
    for (const part of partsOfDraft(key)) if (!named.has(part)) writeDraft(part, null);
  }

  function writeLong(name: string, value: Long): LongField {
    const known = onDisk.get(name);
    if (known?.value === value) return known.field;
    const parts = cutIntoParts(known ?? { value: '', parts: [] }, value, nextId);
    const same = new Set(known?.parts);
    let start = 0;
    for (const part of parts) {
      const content = value.slice(start, (start += part.length));
      if (!same.has(part)) writeDraft(partKey(part.id), typeof content === 'string' ? [copyOf(content)] : content);
    }
    const written = { isText: typeof value === 'string', ids: parts.map(({ id }) => id) };
    const field = known && isSameField(known.field, written) ? known.field : written;
    if (known && field !== known.field) removeParts(known.field.ids.filter((id) => !field.ids.includes(id)));
    onDisk.set(name, { value, parts, field });
    return field;
  }

  const removeParts = (ids: readonly number[]) => ids.forEach((id) => writeDraft(partKey(id), null));

  function flush(): void {
    clearTimeout(quiet);
    clearTimeout(latest);
    latest = undefined;
    const document = waiting?.();
    waiting = null;
    let written = readDraft(key) as Index | undefined;
    // Work that was cleared away since stays away: the page is about to be loaded anew.
    if (!document || (isKept && !written)) return;
    isKept = true;
    if (isForeign) {
      writeDraft(key, null);
      // The other window does the same before it writes again: nobody needs these any more.
      for (const { field } of onDisk.values()) removeParts(field.ids);
      onDisk.clear();
      written = undefined;
      isForeign = false;
    }
    const index: Index = { fields: {}, parts: {} };
    for (const [name, value] of Object.entries(document) as [string, unknown][]) {
      if (isLong(value)) index.parts[name] = writeLong(name, value);
      else {
        removeParts(onDisk.get(name)?.field.ids ?? []);
        onDisk.delete(name);
        index.fields[name] = value;
      }
    }
    // Most key presses change nothing but the contents of a part.
    if (!isSame(index.fields, written?.fields) || !isSame(index.parts, written?.parts)) writeDraft(key, index);
    otherWindows.postMessage(null);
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
