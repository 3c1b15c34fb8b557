import * as v from 'valibot';
import { sameJson } from '#shared/utils/same-json.ts';
import { growing, ifSound, soundEntries, soundValues, usually } from '#shared/utils/stored.ts';
import { keyOfEntry, putTogether, syncedKey, takeApart } from './synced-keys.ts';

const past = growing({ seq: v.number(), value: v.optional(v.unknown()) });

/** Each time is by the cloud's clock, so that those of two devices can be compared. */
const entry = growing({
  /** Absent once it was removed. */
  value: v.optional(v.unknown()),
  changedAt: v.number(),
  /** The cloud's copy that this follows on; 0 before there is one. */
  version: v.number(),
  /** The number under which the pages hear of it. */
  seq: v.number(),
  /** Changed here, and not in the cloud yet. */
  pending: ifSound(v.literal(true)),
  /** One of many removals, which go to the other devices only once somebody has confirmed them; false from then on. */
  held: ifSound(v.boolean()),
  /** The cloud has no copy any more, by somebody's wish. */
  forgotten: ifSound(v.literal(true)),
  /** What it was before each change that other devices have made since it was last changed here. */
  past: ifSound(v.pipe(v.array(past), v.readonly())),
});
export type Entry = v.InferOutput<typeof entry>;

export const keptLedger = growing({
  seq: usually(v.number(), 1),
  entries: soundValues(entry),
  /** Lists that came from the cloud before the page has told what is in its own: both are wanted. */
  unmet: soundEntries(v.string()),
});
export type Ledger = Readonly<v.InferOutput<typeof keptLedger>>;

/** An entry as the cloud has it. */
export const cloudCopy = growing({
  name: v.string(),
  version: v.number(),
  changed_at: v.number(),
  value: v.optional(v.unknown()),
  /** Only the cloud's copy was removed: every device keeps what it has. */
  forgotten: ifSound(v.literal(true)),
});
export type CloudCopy = v.InferOutput<typeof cloudCopy>;

/** So many removals at once are more likely an accident than a wish. */
const MANY_REMOVALS = 5;
const LONGEST_PAST = 20;

const namesOf = ({ entries }: Ledger, key: string) => Object.keys(entries).filter((name) => keyOfEntry(name) === key);

/**
 * Decides between what this device has and the cloud's copy: the newer change wins, whoever is first to reach the
 * cloud. As every device decides alike, all end with the same.
 */
export function newerOf(own: Entry | undefined, copy: CloudCopy): Omit<Entry, 'seq'> | undefined {
  if (own && copy.version <= own.version) return own;
  if (copy.forgotten) return own && { ...own, version: copy.version, forgotten: true };
  if (own?.pending && own.changedAt > copy.changed_at) return { ...own, version: copy.version };
  return { value: copy.value, changedAt: copy.changed_at, version: copy.version };
}

/** What the cloud tells. Gives also the keys whose changes of this device were older than those of others. */
export function receive(ledger: Ledger, copies: readonly CloudCopy[]): { ledger: Ledger; overruled: string[] } {
  const seq = ledger.seq + 1;
  const entries = { ...ledger.entries };
  const overruled = new Set<string>();
  for (const copy of copies) {
    // A newer version of the application may share more.
    if (!syncedKey(keyOfEntry(copy.name))) continue;
    const own = entries[copy.name];
    const next = newerOf(own, copy);
    if (!next || next === own) continue;
    if (sameJson(own?.value, next.value)) {
      // That something was removed is no news where it never was.
      entries[copy.name] = { ...next, seq: own?.seq ?? 0, ...(own?.past && { past: own.past }) };
      continue;
    }
    if (own?.pending) overruled.add(keyOfEntry(copy.name));
    const past = [...(own?.past ?? []), { seq, value: own?.value }];
    // The oldest stays: a page that begins anew has seen nothing since.
    entries[copy.name] = { ...next, seq, past: past.length > LONGEST_PAST ? past.toSpliced(1, 1) : past };
  }
  return { ledger: { ...ledger, seq, entries }, overruled: [...overruled] };
}

interface Writing {
  /** The newest number that the page knew of. */
  seenSeq: number;
  at: number;
}

/**
 * What a page has written. Where another device has changed something that the page didn't know of yet, the page
 * counts only with what it has changed itself, and since. Refused: it had nothing else to say.
 */
export function write(ledger: Ledger, key: string, value: unknown, { seenSeq, at }: Writing) {
  const given = takeApart(key, value);
  if (!given) return { ledger, refused: true };
  const seq = ledger.seq + 1;
  const changed: Record<string, Entry> = {};
  let unaware = false;
  for (const name of new Set([...given.keys(), ...namesOf(ledger, key)])) {
    const before = ledger.entries[name];
    const next = given.get(name);
    if (sameJson(before?.value, next) || (next === undefined && ledger.unmet.includes(key))) continue;
    const missed = before?.past?.find((change) => change.seq > seenSeq);
    if (before && missed && (sameJson(missed.value, next) || at <= before.changedAt)) {
      unaware = true;
      continue;
    }
    // A change that was made knowing another one is newer, whatever the clock says.
    const changedAt = Math.max(at, (before?.changedAt ?? 0) + 1);
    changed[name] = { value: next, changedAt, version: before?.version ?? 0, seq, pending: true };
  }
  if (Object.keys(changed).length === 0) return { ledger, refused: unaware };
  return { ledger: { ...ledger, seq, entries: { ...ledger.entries, ...changed } }, refused: false };
}

/** What pages that know everything up to a number have to hear. */
export function newsSince(ledger: Ledger, keys: readonly string[], since: number) {
  return keys
    .filter((key) => !ledger.unmet.includes(key))
    .flatMap((key) => {
      const entries = namesOf(ledger, key).map((name) => [name, ledger.entries[name]!] as const);
      if (!entries.some(([, { seq }]) => seq > since)) return [];
      const live = entries
        .filter(([, { value }]) => value !== undefined)
        .toSorted(([one, { changedAt }], [other, later]) => changedAt - later.changedAt || (one < other ? -1 : 1))
        .map(([name, { value }]) => [name, value] as const);
      return [{ key, value: putTogether(key, live) }];
    });
}

/** Once the page has told what is in its lists, it hears what the cloud had in them. */
export function meet(ledger: Ledger): Ledger {
  if (ledger.unmet.length === 0) return ledger;
  const seq = ledger.seq + 1;
  const met = Object.entries(ledger.entries).map(([name, entry]) =>
    ledger.unmet.includes(keyOfEntry(name)) ? [name, { ...entry, seq }] : [name, entry],
  );
  return { seq, entries: Object.fromEntries(met) as Ledger['entries'], unmet: [] };
}

/** What is dropped begins anew with what the pages have by then. */
export const drop = (ledger: Ledger, isMeant: (key: string, entry: Entry) => boolean): Ledger => ({
  ...ledger,
  entries: Object.fromEntries(
    Object.entries(ledger.entries).filter(([name, entry]) => !isMeant(keyOfEntry(name), entry)),
  ),
});

type Named = readonly [name: string, entry: Entry];
const withEntries = (ledger: Ledger, change: (named: Named) => Entry): Ledger => ({
  ...ledger,
  entries: Object.fromEntries(Object.entries(ledger.entries).map((named) => [named[0], change(named)])),
});

const isFreshRemoval = ({ pending, held, value, version }: Entry) =>
  pending && held === undefined && value === undefined && version > 0;

/** Keeps many removals at once back until somebody has confirmed them. */
export function holdRemovals(ledger: Ledger): Ledger {
  if (Object.values(ledger.entries).filter(isFreshRemoval).length < MANY_REMOVALS) return ledger;
  return withEntries(ledger, ([, entry]) => (isFreshRemoval(entry) ? { ...entry, held: true } : entry));
}

export const heldRemovals = ({ entries }: Ledger): number => Object.values(entries).filter(({ held }) => held).length;

export const confirmRemovals = (ledger: Ledger): Ledger =>
  withEntries(ledger, ([, entry]) => (entry.held ? { ...entry, held: false } : entry));

/** What goes to the cloud next. */
export const pendingOf = ({ entries }: Ledger, isWanted: (key: string) => boolean): Named[] =>
  Object.entries(entries).filter(([name, { pending, held }]) => pending && !held && isWanted(keyOfEntry(name)));

/** The cloud has taken what was sent; what was changed again meanwhile goes on waiting. */
export function confirmSent(ledger: Ledger, sent: readonly Named[], taken: readonly CloudCopy[]): Ledger {
  const entries = { ...ledger.entries };
  for (const { name, version, changed_at: changedAt } of taken) {
    const entry = entries[name];
    const was = sent.find((one) => one[0] === name)?.[1];
    if (!entry || !was || entry.version > version) continue;
    if (entry.changedAt !== was.changedAt) {
      entries[name] = { ...entry, version };
      continue;
    }
    const { pending: _, held: __, ...settled } = entry;
    entries[name] = { ...settled, version, changedAt };
  }
  return { ...ledger, entries };
}
