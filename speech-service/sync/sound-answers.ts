import { isRecord } from '#shared/utils/parse-record.ts';

/** Whether an answer of the cloud has all that is read of it. */
export type Fits = (value: unknown) => boolean;

const text: Fits = (value) => typeof value === 'string';
const number: Fits = (value) => typeof value === 'number';
const flag: Fits = (value) => typeof value === 'boolean';
const listOf =
  (fits: Fits): Fits =>
  (value) =>
    Array.isArray(value) && value.every(fits);
const having =
  (fields: Readonly<Record<string, Fits>>): Fits =>
  (value) =>
    isRecord(value) && Object.entries(fields).every(([name, fits]) => fits(value[name]));

const copies = listOf(having({ name: text, version: number, changed_at: number }));
const account = having({
  collections: listOf(having({ name: text, enabled: flag })),
  usage: having({ used_bytes: number, limit_bytes: number }),
  devices: listOf(having({ id: text, name: text, choices: isRecord })),
});

export const isNews = having({ now: number, items: copies, version: number, more: flag, account });
export const isOutcome = having({ now: number, taken: copies, newer: copies, full: listOf(text) });
