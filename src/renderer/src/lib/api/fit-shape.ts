import { isRecord } from '#shared/utils/parse-record.ts';

/** What a value should be: a kind, a list of one shape, or an object with fields. */
export type Shape = 'string' | 'boolean' | readonly [Shape] | { readonly [field: string]: Shape };

/** What of an answer has its shape. The rest is left out, as older backends do: on the page it would be a fault. */
export function fitShape(value: unknown, shape: Shape): unknown {
  if (typeof shape === 'string') return typeof value === shape ? value : undefined;
  if (isList(shape))
    return Array.isArray(value) ? value.map((one) => fitShape(one, shape[0])).filter(isThere) : undefined;
  if (!isRecord(value)) return undefined;
  const fields = Object.entries(shape).map(([name, inner]) => [name, fitShape(value[name], inner)]);
  return Object.fromEntries(fields.filter(([, field]) => isThere(field)));
}

const isList = (shape: Shape): shape is readonly [Shape] => Array.isArray(shape);
const isThere = (value: unknown) => value !== undefined;
