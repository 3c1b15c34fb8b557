/*
 * Turns an uploaded book into text with its title and author, or refuses it with a message that
 * tells why. The ending of the name alone picks the reader, and the size is checked before the
 * workshop gets the file. A result without usable text ends as a 422, worded by what the reader
 * found and by the name.
 */
import type { Upload } from '../http/upload.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';

const LARGEST_TEXT = 64 * 2 ** 20;
/** Pictures take most of it. */
const LARGEST_BOOK = 512 * 2 ** 20;

function unreadable(name: string, { text, isUnreadable }: ReadBook) {
  // Comes first, for such a book may still hold some text, and the next check would then call it
  // empty.
  if (isUnreadable)
    return say(
      'The letters of this PDF file cannot be made out: its fonts do not tell what they show. If it is in Chinese, Japanese or Korean, install the package “poppler-data”, then import it again',
    );
  if (text !== undefined) return say('This file holds no text');
  if (/\.epub$/i.test(name))
    return say('This EPUB file cannot be read. It may be incomplete, protected against copying, or hold pictures only');
  if (/\.pdf$/i.test(name))
    return say('No text was found in this PDF file. It may be protected by a password, or hold scanned pictures only');
  return say('The letters of this file cannot be made out. Save it as UTF-8 text, then import it again');
}

interface ReadBook {
  text: string | undefined;
  title?: string | undefined;
  author?: string | undefined;
  lacksImprint?: boolean;
  isUnreadable?: boolean;
}

/** The manuscript in a file of any kind that is read here. */
async function readManuscript(
  { workshop }: Service,
  { path, name, size }: Upload,
  signal: AbortSignal,
): Promise<ReadBook> {
  // A name without a dot is its own ending: “pdf” alone counts as a PDF.
  const ending = name.split('.').at(-1)?.toLowerCase();
  const isText = ending === 'txt' || ending === 'md' || ending === 'markdown';
  // Unknown endings get the larger limit, so they reach the 415 below only within it. At 100 MiB a
  // .txt is refused and an .epub goes on.
  if (size > (isText ? LARGEST_TEXT : LARGEST_BOOK)) throw new Refusal(413, say('This book is too large'));
  if (isText) return workshop.run('readText', { path, name }, signal);
  if (ending === 'epub') return workshop.run('readBook', path, signal);
  if (ending === 'pdf') return workshop.run('readPages', path, signal);
  throw new Refusal(415, say('The built-in speech backend reads PDF, EPUB, text and Markdown files only'));
}

/** The text of a book with the title and author that its file tells, or why there is no text. */
export async function importBook(service: Service, file: Upload, signal: AbortSignal) {
  const book = await readManuscript(service, file, signal);
  const { text, title, author, lacksImprint, isUnreadable } = book;
  if (!text?.trim() || isUnreadable) throw new Refusal(422, unreadable(file.name, book));
  // The key is left out unless it is true, since spreading `false` or `undefined` adds nothing.
  return { text, title, author, ...(lacksImprint && { lacks_imprint: true }) };
}
