import { isRecord } from '#shared/utils/parse-record.ts';

/** A description leads away by these: to other servers, to their sign-in pages, and to parts that lie elsewhere. */
const LEADING_AWAY = new Set(['servers', 'security', 'securitySchemes', 'externalDocs']);

/** Below these stand names that the backend has chosen. */
const NAMED = new Set(['properties', 'patternProperties', 'examples', 'paths', 'schemas']);

/** What stays is data, whatever it looks like. */
const DATA = new Set(['example', 'default', 'enum', 'const', 'value']);

function withoutWaysOut(value: unknown, named = false): unknown {
  if (Array.isArray(value)) return value.map((one) => withoutWaysOut(one));
  if (!isRecord(value)) return value;
  const kept = Object.entries(value).filter(([key, inner]) => {
    if (named) return true;
    if (key === '$ref') return typeof inner === 'string' && inner.startsWith('#');
    return !LEADING_AWAY.has(key);
  });
  return Object.fromEntries(
    kept.map(([key, inner]) => [
      key,
      !named && DATA.has(key) ? inner : withoutWaysOut(inner, !named && NAMED.has(key)),
    ]),
  );
}

/**
 * The backend may be a stranger's. Of its description of itself only what it can do is shown, at the address by which
 * the studio knows it.
 */
export const ownDescription = (description: Record<string, unknown>, server: string): Record<string, unknown> => ({
  ...(withoutWaysOut(description) as Record<string, unknown>),
  servers: [{ url: server }],
});
