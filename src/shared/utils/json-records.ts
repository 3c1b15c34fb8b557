import { recordIn } from './parse-record.ts';

interface Span {
  /** Behind the closing brace; none when the object never closes. */
  end: number | undefined;
  /** It may have the wanted field itself, not only something in it. */
  hasField: boolean;
}

/**
 * The JSON objects with a certain field that stand anywhere in a text, from the last to the first. An agent may write
 * megabytes around them: what lies in an object is looked through once, and what can't be wanted is never parsed.
 */
export function* recordsFromEnd(text: string, field: string): Generator<Record<string, unknown>> {
  const spans = new Map<number, Span>();
  for (let at = text.lastIndexOf('{'); at >= 0; at = at > 0 ? text.lastIndexOf('{', at - 1) : -1) {
    const span = spanFrom(text, at, field, spans);
    spans.set(at, span);
    if (span.end === undefined || !span.hasField) continue;
    const value = recordIn(text.slice(at, span.end));
    if (value) yield value;
  }
}

/** `inner` holds the spans of all objects that begin later. */
function spanFrom(text: string, start: number, field: string, inner: ReadonlyMap<number, Span>): Span {
  const name = `"${field}"`;
  let hasField = false;
  // Whatever stands between braces and quotes says nothing about where an object ends.
  const marks = /["{}]/g;
  marks.lastIndex = start + 1;
  for (let mark = marks.exec(text); mark; mark = marks.exec(text)) {
    const { index } = mark;
    if (mark[0] === '}') return { end: index + 1, hasField };
    if (mark[0] === '{') {
      const end = inner.get(index)?.end;
      if (end === undefined) break;
      marks.lastIndex = end;
      continue;
    }
    const end = stringEnd(text, index);
    if (end === undefined) break;
    hasField ||= text.startsWith(name, index);
    marks.lastIndex = end;
  }
  return { end: undefined, hasField };
}

function stringEnd(text: string, start: number): number | undefined {
  const parts = /[\\"]/g;
  parts.lastIndex = start + 1;
  for (let part = parts.exec(text); part; part = parts.exec(text)) {
    if (part[0] === '"') return part.index + 1;
    parts.lastIndex = part.index + 2;
  }
  return undefined;
}
