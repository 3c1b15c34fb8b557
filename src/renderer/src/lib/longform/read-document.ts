import { readTextBytes } from '#shared/utils/guess-encoding.ts';
import { withLineFeeds } from '#shared/utils/manuscript/chapters.ts';
import { tr } from '../../i18n/index.ts';
import { apiJson } from '../api/client.ts';
import { parseSrt } from './captions.ts';
import { joinWrappedLines } from './wrapped-lines.ts';

async function readCaptions(file: File): Promise<string> {
  const text = readTextBytes(new Uint8Array(await file.arrayBuffer()));
  if (text === undefined) throw new Error(tr('scriptEdit.unknown_encoding'));
  return parseSrt(text);
}

/** The words of a book, a text or a film's captions, with the chapters that the file tells of. */
export async function readDocument(file: File, signal: AbortSignal): Promise<string> {
  if (/\.(?:srt|vtt)$/i.test(file.name)) return checked(await readCaptions(file));
  const body = new FormData();
  body.append('file', file);
  const { text } = await apiJson<{ text?: unknown }>('/audiobook/import', { method: 'POST', body, signal });
  return joinWrappedLines(checked(text));
}

function checked(text: unknown): string {
  if (typeof text !== 'string' || !text.trim()) throw new Error(tr('scriptEdit.invalid_text'));
  // As the fields have it that show it.
  return withLineFeeds(text);
}
