import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { growing, soundEntries, word } from '#shared/utils/stored.ts';
import { phrase } from '../texts.ts';
import type { Take } from './takes.ts';

/** Takes of one day that were made alike: all that is remembered of those that were removed. */
const takeCount = growing({
  day: v.string(),
  mode: word<Take['mode']>(),
  language: v.string(),
  count: v.number(),
  audio_seconds: v.number(),
  first_at: v.number(),
});
export type TakeCount = v.InferOutput<typeof takeCount>;

/** Adds takes to what was counted before. */
export function countTakes(before: readonly TakeCount[], takes: readonly Take[]): TakeCount[] {
  const counts = new Map(before.map((row) => [keyOf(row), row]));
  for (const { mode, language, created_at, duration_seconds } of takes) {
    const alike = { day: new Date(created_at * 1000).toDateString(), mode, language };
    const known = counts.get(keyOf(alike));
    counts.set(keyOf(alike), {
      ...alike,
      count: (known?.count ?? 0) + 1,
      audio_seconds: (known?.audio_seconds ?? 0) + duration_seconds,
      first_at: Math.min(known?.first_at ?? Infinity, created_at),
    });
  }
  return [...counts.values()];
}

const keyOf = ({ day, mode, language }: Pick<TakeCount, 'day' | 'mode' | 'language'>) =>
  JSON.stringify([day, mode, language]);

/** What was made stays made: removed takes still count in what somebody has done here. */
export class RemovedTakes {
  readonly #file: JsonFile<TakeCount[]>;

  constructor(folder: string) {
    this.#file = new JsonFile(join(folder, 'removed-takes.json'), [], soundEntries(takeCount), {
      holds: phrase('the count of removed takes'),
    });
  }

  get counts(): readonly TakeCount[] {
    return this.#file.value;
  }

  add = (takes: readonly Take[]) => this.#file.change((counts) => countTakes(counts, takes));
}
