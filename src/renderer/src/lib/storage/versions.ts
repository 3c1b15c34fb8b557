import { sameJson } from '#shared/utils/same-json.ts';

type Fields = Readonly<Record<string, unknown>>;

/** A document as one window knows it. */
export interface Version {
  fields: Fields;
  /** When each field was changed last, in whichever window. */
  times: Readonly<Record<string, number>>;
}

/** Stands among the times for all fields, where these make sense only together. */
export const WHOLE = '*';

const pick = <Value>(record: Readonly<Record<string, Value>>, names: readonly string[]): Record<string, Value> =>
  Object.fromEntries(names.filter((name) => Object.hasOwn(record, name)).map((name) => [name, record[name]!]));

export const laterNames = (one: Pick<Version, 'times'>, other: Pick<Version, 'times'>): string[] =>
  Object.keys(one.times).filter((name) => one.times[name]! > (other.times[name] ?? 0));

export const changedFields = (before: Fields, after: Fields): string[] =>
  Object.keys(after).filter((name) => !sameJson(before[name], after[name]));

/** The version that follows on this one when these fields have changed. */
export function nextVersion({ times }: Version, fields: Fields, changed: readonly string[]): Version {
  // Of two windows that write in the same millisecond, one is the later for both.
  const now = Math.max(Date.now(), ...Object.values(times).map((time) => time + 1)) + Math.random();
  return { fields, times: { ...times, ...Object.fromEntries(changed.map((name) => [name, now])) } };
}

/** Each field as it was changed last. */
export function joinVersions(one: Version, other: Version): Version {
  const later = laterNames(one, other);
  return {
    fields: { ...other.fields, ...(later.includes(WHOLE) ? one.fields : pick(one.fields, later)) },
    times: { ...other.times, ...pick(one.times, later) },
  };
}

/** The version `written`, but of these fields what `mine` has, if anything: as if nobody had changed them since. */
export const exceptFor = (names: readonly string[], written: Version, mine: Version): Version => ({
  fields: { ...written.fields, ...pick(mine.fields, names) },
  times: Object.fromEntries(Object.entries(written.times).filter(([name]) => !names.includes(name))),
});

/** What was typed on top of the version `mine`, without the fields that `theirs` has changed since. */
export function stillTyped(typed: Fields, mine: Version, theirs: Version): Fields {
  const taken = new Set(laterNames(theirs, mine));
  return pick(typed, taken.has(WHOLE) ? [] : changedFields(mine.fields, typed).filter((name) => !taken.has(name)));
}

/** The same where nobody has noted times: what has changed since `before`, without the fields that `theirs` has changed. */
export function changedHere<State extends object>(before: State, now: State, theirs: State): Partial<State> {
  const [first, typed, other] = [before, now, theirs] as unknown as [Fields, Fields, Fields];
  const names = changedFields(first, typed).filter((name) => sameJson(first[name], other[name]));
  return pick(typed, names) as Partial<State>;
}
