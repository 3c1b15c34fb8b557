import type { DubSegment } from '#shared/wire/dub-line.ts';

type IncomingLine = Partial<DubSegment> & { id?: unknown };

/** Lines as the backend sends them: they may lack an id, and the words that they began with. */
export function incomingLines(answer: unknown): DubSegment[] {
  const lines = Array.isArray(answer) ? (answer as IncomingLine[]) : [];
  return lines.map((line, position) => {
    const text = line.text ?? '';
    const id = String(line.id ?? position);
    return { ...line, id, text, text_original: line.text_original ?? text } as DubSegment;
  });
}

/** The same for words that were just recognised, where an empty original says nothing. */
export const recognisedLines = (answer: unknown): DubSegment[] =>
  incomingLines(answer).map((line) => ({ ...line, text_original: line.text_original || line.text }));
