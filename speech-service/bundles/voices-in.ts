import { isRecord } from '#shared/utils/parse-record.ts';

/** Where projects of either kind name a saved voice. */
const PLACES = new Set(['profile_id', 'profileId', 'voice']);
const CAST = 'voiceCast';

/** The same value with other voices. `rename` is asked for each that is named in it. */
export function renameVoices<T>(value: T, rename: (id: string) => string | null): T {
  const change = (one: unknown, isVoice: boolean): unknown => {
    if (typeof one === 'string') return isVoice && one ? rename(one) : one;
    if (Array.isArray(one)) return one.map((item) => change(item, false));
    if (!isRecord(one)) return one;
    return Object.fromEntries(
      Object.entries(one).map(([name, item]) =>
        name === CAST && isRecord(item)
          ? [name, Object.fromEntries(Object.entries(item).flatMap(([who, id]) => keep(who, change(id, true))))]
          : [name, change(item, PLACES.has(name))],
      ),
    );
  };
  return change(value, false) as T;
}

const keep = (who: string, id: unknown) => (id === null ? [] : [[who, id]]);

export function voicesIn(value: unknown): Set<string> {
  const ids = new Set<string>();
  renameVoices(value, (id) => {
    ids.add(id);
    return id;
  });
  return ids;
}
