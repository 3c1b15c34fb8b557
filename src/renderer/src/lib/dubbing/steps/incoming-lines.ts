import type { DubSegment } from '#shared/wire/dub-line.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { dubSession } from '../dub-session.ts';
import type { DubLine } from '../line.ts';
import { readLine } from '../sent-lines.ts';

type IncomingLine = Partial<DubSegment> & { id?: unknown };

/** Lines as the backend sends them: they may lack an id, and the words that they began with. */
export function incomingLines(answer: unknown): DubLine[] {
  const lines = Array.isArray(answer) ? (answer as IncomingLine[]) : [];
  const code = translationTargetCode(dubSession.getState().target);
  return lines.map((line, position) => {
    const text = line.text ?? '';
    const sent = { ...line, id: String(line.id ?? position), text, text_original: line.text_original ?? text };
    return readLine(sent as DubSegment, code);
  });
}

/** The same for words that were just recognised: none of them is a translation. */
export const recognisedLines = (answer: unknown): DubLine[] =>
  incomingLines(answer).map((line) => ({ ...line, words: {} }));
