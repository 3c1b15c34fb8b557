/**
 * Bridge values as JSON. JSON alone loses `undefined` and bytes; here both are marked and the bytes lie beside the
 * text, so that large ones can travel on another road.
 */
export interface Packed {
  json: unknown;
  bytes: Uint8Array<ArrayBuffer>[];
}

/** No key of a real record: records that do hold it travel as a list of their entries. */
const MARK = '\u0000';

export function pack(value: unknown): Packed {
  const bytes: Uint8Array<ArrayBuffer>[] = [];
  const store = (kind: 'view' | 'buffer', part: Uint8Array) => ({
    [MARK]: kind,
    at: bytes.push(part as Uint8Array<ArrayBuffer>) - 1,
  });
  const walk = (item: unknown): unknown => {
    if (item === undefined) return { [MARK]: 'undefined' };
    if (typeof item === 'bigint' || typeof item === 'function' || typeof item === 'symbol') {
      throw new TypeError(`A ${typeof item} cannot cross the bridge`);
    }
    if (item === null || typeof item !== 'object') return item;
    if (Array.isArray(item)) return item.map(walk);
    if (item instanceof ArrayBuffer) return store('buffer', new Uint8Array(item));
    if (ArrayBuffer.isView(item)) return store('view', new Uint8Array(item.buffer, item.byteOffset, item.byteLength));
    if ('toJSON' in item && typeof item.toJSON === 'function') return walk(item.toJSON());
    const entries = Object.entries(item).map(([key, field]) => [key, walk(field)] as const);
    return MARK in item ? { [MARK]: 'entries', entries } : Object.fromEntries(entries);
  };
  return { json: walk(value), bytes };
}

export function unpack({ json, bytes }: Packed): unknown {
  const walk = (item: unknown): unknown => {
    if (item === null || typeof item !== 'object') return item;
    if (Array.isArray(item)) return item.map(walk);
    const record = item as Record<string, unknown>;
    if (!(MARK in record)) return fromEntries(Object.entries(record));
    if (record[MARK] === 'undefined') return undefined;
    if (record[MARK] === 'entries') return fromEntries(record['entries'] as [string, unknown][]);
    const part = bytes[record['at'] as number];
    if (!part) throw new TypeError('Bytes are missing from a bridge message');
    if (record[MARK] === 'view') return part;
    return part.buffer.slice(part.byteOffset, part.byteOffset + part.byteLength);
  };
  const fromEntries = (entries: [string, unknown][]) =>
    Object.fromEntries(entries.map(([key, field]) => [key, walk(field)]));
  return walk(json);
}
