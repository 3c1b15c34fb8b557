import type { Schema } from './schema-of.ts';

/** The least that fits a schema, for whoever tries a request: API tools would fill in every field, with names that nobody has. */
export function exampleOf({ type, enum: words, anyOf, properties = {}, required = [], items }: Schema): unknown {
  if (words) return words[0];
  if (anyOf) return exampleOf(anyOf[0]!);
  if (type === 'object') return Object.fromEntries(required.map((name) => [name, exampleOf(properties[name]!)]));
  if (type === 'array') return items?.type ? [exampleOf(items)] : [];
  if (type === 'boolean') return true;
  return type === 'string' ? 'string' : 1;
}
