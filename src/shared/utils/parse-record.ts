export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The fields of a value of unknown make; none when it is no object. */
export const fieldsOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

/** What a JSON text holds; undefined when there is none or it is broken. */
export function valueIn(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? '');
  } catch {
    return undefined;
  }
}

/** A JSON object; undefined when the text is broken or something else. */
export function recordIn(text: string | null | undefined): Record<string, unknown> | undefined {
  const value = valueIn(text);
  return isRecord(value) ? value : undefined;
}

/** The fields of a stored JSON object; none when the text is missing, broken or something else. */
export const parseRecord = (text: string | null | undefined): Record<string, unknown> => recordIn(text) ?? {};
