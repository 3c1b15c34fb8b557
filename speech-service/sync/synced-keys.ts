import { isRecord } from '#shared/utils/parse-record.ts';
import type { SyncChoice, SyncChoices, SyncedKeys } from '#shared/wire/cloud-sync.ts';

interface SyncedKey {
  choice: SyncChoice;
  /**
   * How its value comes apart into entries, which are changed and compared by themselves: a text is one, a record has
   * one for each field, a list one for each of its members.
   */
  form: 'text' | 'record' | 'list';
  /** Of a record, where the others belong to this device. */
  fields?: readonly string[];
}

/** All that the pages may share with other devices, by the name that they keep it under. */
const SYNCED_KEYS: Readonly<Record<string, SyncedKey>> = {
  'ondrelle.theme.v2': { choice: 'settings', form: 'record' },
  // How large things are drawn goes by the screen.
  'ondrelle.appearance': { choice: 'settings', form: 'record', fields: ['font', 'glass'] },
  'ondrelle.locale': { choice: 'settings', form: 'text' },
  'ondrelle.review-mode.v1': { choice: 'settings', form: 'text' },
  'ondrelle.dictation-settings.v1': { choice: 'settings', form: 'record' },
  'ondrelle.shortcut.dictation': { choice: 'shortcuts', form: 'text' },
  'ondrelle.gallery.favorites.v1': { choice: 'favorites', form: 'list' },
};

export const syncedKey = (key: string): SyncedKey | undefined =>
  Object.hasOwn(SYNCED_KEYS, key) ? SYNCED_KEYS[key] : undefined;

export function keysOf(choices: SyncChoices): SyncedKeys {
  const chosen = Object.entries(SYNCED_KEYS).filter(([, { choice }]) => choices[choice]);
  const those = (test: (key: SyncedKey) => boolean) => chosen.filter(([, key]) => test(key)).map(([name]) => name);
  return {
    keys: those(() => true),
    raw: those(({ form }) => form === 'text'),
    partial: those(({ fields }) => fields !== undefined),
  };
}

/** Of these choices. */
export const listsOf = (choices: readonly SyncChoice[]): string[] =>
  Object.entries(SYNCED_KEYS)
    .filter(([, { choice, form }]) => form === 'list' && choices.includes(choice))
    .map(([name]) => name);

/** An entry is named after its key and its place there. */
const SEPARATOR = '/';
export const keyOfEntry = (entry: string): string => entry.split(SEPARATOR, 1)[0]!;
const placeOf = (entry: string) => entry.slice(entry.indexOf(SEPARATOR) + 1);

/** The entries of a whole value; undefined when it isn't of the key's form. */
export function takeApart(key: string, value: unknown): Map<string, unknown> | undefined {
  const { form, fields } = syncedKey(key)!;
  const name = (place: string) => key + SEPARATOR + place;
  if (value === null || value === undefined) return new Map();
  if (form === 'text') return typeof value === 'string' ? new Map([[name(''), value]]) : undefined;
  if (form === 'list') {
    const fits = Array.isArray(value) && value.every((member) => typeof member === 'string');
    return fits ? new Map((value as string[]).map((member) => [name(member), true])) : undefined;
  }
  if (!isRecord(value)) return undefined;
  return new Map(
    Object.entries(value)
      .filter(([field]) => fields?.includes(field) ?? true)
      .map(([field, part]) => [name(field), part]),
  );
}

/** The value that these entries, in their order, make up; null when the key isn't kept any more. */
export function putTogether(key: string, entries: readonly (readonly [name: string, value: unknown])[]): unknown {
  const { form } = syncedKey(key)!;
  if (form === 'list') return entries.map(([name]) => placeOf(name));
  if (entries.length === 0) return null;
  if (form === 'text') return entries[0]![1];
  return Object.fromEntries(entries.map(([name, value]) => [placeOf(name), value]));
}
