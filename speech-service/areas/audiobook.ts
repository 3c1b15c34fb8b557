import { readTextBytes } from '#shared/utils/guess-encoding.ts';
import { upload } from '../http/fields.ts';
import { formRoute } from '../http/route.ts';
import type { Upload } from '../http/upload.ts';
import { Refusal } from '../refusal.ts';

const LARGEST_TEXT = 64 * 2 ** 20;
/** Pictures take most of it. */
const LARGEST_BOOK = 512 * 2 ** 20;
const UNREADABLE = {
  epub: 'This EPUB file cannot be read',
  pdf: 'No text was found in this PDF file. It may be protected by a password, or hold scanned pictures only',
};
const tooLarge = () => new Refusal(413, 'This book is too large');

async function readText(file: Upload) {
  if (file.size > LARGEST_TEXT) throw tooLarge();
  const text = readTextBytes(await file.bytes());
  if (text === undefined)
    throw new Refusal(422, 'The letters of this file cannot be made out. Save it as UTF-8 text, then import it again');
  return text;
}

export const audiobook = [
  formRoute('POST /audiobook/import', 'The text of a book', { file: upload }, async ({ service, signal }, { file }) => {
    const ending = file.name.split('.').at(-1)?.toLowerCase();
    if (ending === 'txt' || ending === 'md') return { text: await readText(file) };
    if (ending !== 'epub' && ending !== 'pdf')
      throw new Refusal(415, 'The built-in speech service reads PDF, EPUB, text and Markdown files only');
    if (file.size > LARGEST_BOOK) throw tooLarge();
    const text = await service.workshop.run(ending === 'pdf' ? 'readPages' : 'readBook', file.path, signal);
    if (!text) throw new Refusal(422, UNREADABLE[ending], { docs_topic: 'INVALID_MEDIA_FILE' });
    return { text };
  }),
];
