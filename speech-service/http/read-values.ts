import * as v from 'valibot';
import type { Fields, ValuesOf } from '#shared/wire/fields.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';

/** What of an address fits; the rest counts as left out. */
export function readQuery(fields: Fields, query: URLSearchParams): Record<string, unknown> {
  const read = Object.entries(fields).map(([name, field]) => {
    const { success, output } = v.safeParse(field, query.get(name) ?? undefined);
    return [name, success ? output : undefined] as const;
  });
  return withoutGaps(Object.fromEntries(read));
}

/** Reads every field of a body, or refuses with the list of what doesn't fit. Null counts as left out. */
export function readValues<F extends Fields>(fields: F, source: Readonly<Record<string, unknown>>): ValuesOf<F> {
  const given = Object.fromEntries(Object.entries(source).filter(([, value]) => value !== null));
  const { success, output, issues } = v.safeParse(v.object(fields), given);
  if (success) return output;
  throw new Refusal(
    422,
    issues.map(({ path = [], input }) => ({
      type: input === undefined ? 'missing' : 'value_error',
      loc: ['body', ...path.map(({ key }) => key)],
      msg: input === undefined ? say('Field required') : say('Value does not fit'),
    })),
  );
}
