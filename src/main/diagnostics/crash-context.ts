import * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { ifSound } from '#shared/utils/stored.ts';
import type { CrashContext } from '#shared/wire/backend.ts';

const PREFIX = 'ONDRELLE_CRASH_CONTEXT=';
const word = v.pipe(v.string(), v.regex(/^[\w.:-]{1,80}$/));
const figure = ifSound(v.pipe(v.number(), v.finite(), v.minValue(0)));

const announced = v.object({
  kind: word,
  detail: ifSound(word),
  engine: ifSound(word),
  device: ifSound(word),
  ram_free_gb: figure,
  ram_total_gb: figure,
  swap_free_gb: figure,
  swap_total_gb: figure,
});

/**
 * The fields of the known form. A log line can come from anything that the backend loads, and this goes into reports:
 * what looks like a path or free text is dropped.
 */
export const crashContext = v.object({ ...announced.entries, seconds_before_exit: figure });

/** What the backend announces just before risky work in machine code. */
export function parseCrashContext(line: string): CrashContext | null {
  const text = line.trim();
  if (!text.startsWith(PREFIX)) return null;
  const { success, output } = v.safeParse(announced, valueIn(text.slice(PREFIX.length)));
  return success ? output : null;
}
