import * as v from 'valibot';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { sameJson } from '#shared/utils/same-json.ts';
import { anyRecord, readAs, readSound, soundEntries, soundValues } from '#shared/utils/stored.ts';
import { onOthersDrafts, partsOfDraft, readDraft, writeDraft } from './local-store.ts';
import { openDocuments } from './open-documents.ts';
import { cutIntoParts, partSize, type Long, type Parted } from './parts.ts';
import type { DraftKey, PartKey } from './stored-keys.ts';
import {
  changedFields,
  exceptFor,
  joinVersions,
  laterNames,
  nextVersion,
  stillTyped,
  WHOLE,
  type Version,
} from './versions.ts';

/** Together with the disk's own time less than a second. */
const QUIET_MS = 250;
const MAXIMUM_MS = 750;

/** Of the ids of parts. */
const ENDINGS = 1000;
const partId = v.pipe(v.union([v.number(), v.string()]), v.transform(Number), v.integer());
/** A long field, by the ids of its parts. They lead to somebody's work, so whatever can be told of them counts. */
const longField = v.object({
  isText: v.pipe(v.optional(v.unknown(), false), v.transform(Boolean)),
  ids: soundEntries(partId),
});
type LongField = v.InferOutput<typeof longField>;
/** What lies under the document's own key. */
const documentIndex = v.object({
  fields: anyRecord,
  parts: soundValues(longField),
});
type Index = v.InferOutput<typeof documentIndex>;
/** By itself, since most key presses change nothing but this and the contents of a part. Older versions kept no times. */
const changeTimes = soundValues(v.number());

/** Before anything was read or written. */
const NOTHING: Version = { fields: {}, times: {} };
/** Among the times: when the document was written anew as a whole, since the disk had parts of two versions. */
const ANEW = '';

const isLong = (value: unknown): value is Long =>
  (typeof value === 'string' || Array.isArray(value)) && value.length > partSize(value);

/** A piece of a text keeps all of that text in memory; its copy doesn't. `structuredClone` takes five times as long. */
const copyOf = (piece: string): string => JSON.parse(JSON.stringify(piece)) as string;

const isSame = (one: object, other: object = {}) =>
  Object.keys({ ...one, ...other }).every((field) => one[field as keyof object] === other[field as keyof object]);

const isSameField = (one: LongField, other: LongField) =>
  one.isText === other.isText && one.ids.length === other.ids.length && one.ids.every((id, at) => id === other.ids[at]);

/** Is given a document as another window has changed it, or undefined for one that was cleared away. False refuses it. */
type Follower = (document: unknown) => boolean | void;

/**
 * A document of any size that changes with every key press. It is written a little later, and of its long texts and
 * lists only the parts that have changed: what is typed costs the same in a note and in a novel. Whatever is in its
 * lists is replaced, never changed in place.
 *
 * Several windows may have it open: whoever follows it takes over what another one has written, so that the next letter
 * builds on that. `isWhole`: its fields make sense only together.
 */
export function keptDocument<Document extends object>(key: DraftKey, { isWhole = false } = {}) {
  const onDisk = new Map<string, Parted & { field: LongField }>();
  let lastId = 0;
  let isKept = false;
  let current: (() => Document) | undefined;
  let isWaiting = false;
  let quiet: ReturnType<typeof setTimeout> | undefined;
  let latest: ReturnType<typeof setTimeout> | undefined;
  const partKey = (id: number): PartKey => `${key}/${id}`;
  const timesKey: PartKey = `${key}/times`;
  const timesOnDisk = () => readSound(changeTimes, readDraft(timesKey));
  // No two windows may give out the same: theirs end with other digits.
  const ending = Math.floor(Math.random() * ENDINGS);
  const nextId = () => (lastId = Math.max(Math.floor(lastId / ENDINGS) + 1, Date.now()) * ENDINGS + ending);

  const fieldsNow = () => ({ ...current!() }) as Version['fields'];
  /** As the disk has it. */
  let known = NOTHING;
  let show: Follower | undefined;
  /** Another window has written since. */
  let isBehind = false;
  /** Two windows have written at the same moment: the disk may have parts of both. */
  let isMixed = false;

  /** As it was last written; undefined before that. What isn't in parts comes as it is. */
  function read(): unknown {
    const stored = readDraft(key);
    const index = readAs(documentIndex, stored);
    // A damaged index doesn't tell which parts it needs.
    if (sameJson(index?.parts, fieldsOf(stored)['parts'])) removeLeftParts(Object.values(index?.parts ?? {}));
    if (!index) return stored;
    isMixed = !assemble(index);
    return known.fields;
  }

  /**
   * Tells whether all parts were there. One window may remove a part while another one writes what still needs it: what
   * is left of such a field counts for less than the text that any window has.
   */
  function assemble(index: Index): boolean {
    isKept = true;
    onDisk.clear();
    const document = { ...index.fields };
    const torn: string[] = [];
    for (const [name, field] of Object.entries(index.parts)) {
      const { isText, ids } = field;
      const stored = ids.map((id) => readDraft(partKey(id)) as unknown[] | undefined);
      if (stored.includes(undefined)) torn.push(name);
      const contents = stored.map((content) => content ?? []);
      const value = isText ? contents.flat().join('') : contents.flat();
      const lengths = contents.map((content) => (isText ? content.join('') : content).length);
      onDisk.set(name, { value, field, parts: ids.map((id, at) => ({ id, length: lengths[at]! })) });
      lastId = Math.max(lastId, ...ids);
      document[name] = value;
    }
    const written = { fields: document, times: timesOnDisk() };
    known = exceptFor(isWhole && torn.length > 0 ? [WHOLE, ...Object.keys(document)] : torn, written, known);
    return torn.length === 0;
  }

  /** A window that was closed after another one had written the document anew has left its own parts. */
  function removeLeftParts(fields: readonly LongField[]): void {
    const named = new Set([timesKey, ...fields.flatMap(({ ids }) => ids.map(partKey))]);
    for (const part of partsOfDraft(key)) if (!named.has(part)) writeDraft(part, null);
  }

  function writeLong(name: string, value: Long): LongField {
    const written = onDisk.get(name);
    if (written?.value === value) return written.field;
    const parts = cutIntoParts(written ?? { value: '', parts: [] }, value, nextId);
    const same = new Set(written?.parts);
    let start = 0;
    for (const part of parts) {
      const end = start + part.length;
      if (!same.has(part)) {
        const content = value.slice(start, end);
        writeDraft(partKey(part.id), typeof content === 'string' ? [copyOf(content)] : content);
      }
      start = end;
    }
    const next = { isText: typeof value === 'string', ids: parts.map(({ id }) => id) };
    const field = written && isSameField(written.field, next) ? written.field : next;
    if (written && field !== written.field) removeParts(written.field.ids.filter((id) => !field.ids.includes(id)));
    onDisk.set(name, { value, parts, field });
    return field;
  }

  const removeParts = (ids: readonly number[]) => ids.forEach((id) => writeDraft(partKey(id), null));

  function flush(): void {
    catchUp();
    clearTimeout(quiet);
    clearTimeout(latest);
    latest = undefined;
    // Work that was cleared away since stays away: the page is about to be loaded anew.
    if (!isWaiting || (isKept && !readDraft(key))) return;
    isWaiting = false;
    isKept = true;
    const fields = fieldsNow();
    const changed = isWhole ? [WHOLE] : changedFields(known.fields, fields);
    known = nextVersion(known, fields, isMixed ? [...changed, ANEW] : changed);
    if (isMixed) {
      writeDraft(key, null);
      onDisk.clear();
      isMixed = false;
    }
    const written = readDraft(key) as Index | undefined;
    const index: Index = { fields: {}, parts: {} };
    for (const [name, value] of Object.entries(fields)) {
      if (isLong(value)) index.parts[name] = writeLong(name, value);
      else {
        removeParts(onDisk.get(name)?.field.ids ?? []);
        onDisk.delete(name);
        index.fields[name] = value;
      }
    }
    if (!isSame(index.fields, written?.fields) || !isSame(index.parts, written?.parts)) writeDraft(key, index);
    writeDraft(timesKey, known.times);
  }

  /** `now` is asked when it is written. */
  function save(now: () => Document): void {
    openDocuments.add(flush);
    current = now;
    isWaiting = true;
    clearTimeout(quiet);
    quiet = setTimeout(flush, QUIET_MS);
    latest ??= setTimeout(flush, MAXIMUM_MS);
  }

  /** Takes over what another window has written, under what was typed here and isn't written yet. */
  function catchUp(): void {
    if (!isBehind) return;
    isBehind = false;
    const mine = known;
    const typed = isWaiting ? fieldsNow() : {};
    const index = readAs(documentIndex, readDraft(key));
    if (!index) {
      // It was cleared away: what is written from now on is another one.
      known = NOTHING;
      isKept = isWaiting = false;
      show?.(undefined);
      return;
    }
    const isTorn = !assemble(index);
    const theirs = known;
    const stays = stillTyped(typed, mine, theirs);
    known = joinVersions(mine, theirs);
    const isAnew = (theirs.times[ANEW] ?? 0) > (mine.times[ANEW] ?? 0);
    // Or they hadn't heard of this window's last words when they wrote.
    isMixed = isTorn || (isMixed && !isAnew) || !sameJson(known.times, theirs.times);
    const isRefused = show?.({ ...known.fields, ...stays }) === false;
    isWaiting = Object.keys(stays).length > 0 || (current !== undefined && (isMixed || isRefused));
    if (!isWaiting) return;
    clearTimeout(quiet);
    // The other window may be about to do the same: whoever is first spares both of them the next round.
    quiet = setTimeout(flush, Math.random() * QUIET_MS);
  }

  onOthersDrafts((keys) => {
    isBehind ||= [...keys].some((other) => other === key || other.startsWith(`${key}/`));
    // Nobody sees it: a novel is worth the work only once somebody does, something here is written, or words that were
    // written here are no longer on the disk.
    if (!globalThis.document.hidden || laterNames(known, { times: timesOnDisk() }).length > 0) catchUp();
  }, key);
  globalThis.document.addEventListener('visibilitychange', catchUp);

  const follow = (follower: Follower): void => void (show = follower);

  return { read, save, flush, follow };
}
