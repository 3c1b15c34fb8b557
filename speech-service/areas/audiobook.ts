import { upload } from '../http/fields.ts';
import { formRoute } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { withFile } from '../speech/reference.ts';

export const audiobook = [
  formRoute('POST /audiobook/import', 'The text of a book', { file: upload }, async ({ service }, { file }) => {
    const ending = file.name.split('.').at(-1)?.toLowerCase();
    if (ending === 'txt' || ending === 'md') return { text: await file.text() };
    if (ending !== 'epub')
      throw new Refusal(415, 'The built-in speech service reads EPUB, text and Markdown files only');
    const text = await withFile(file, (path) => service.workshop.run('readBook', path));
    if (!text) throw new Refusal(422, 'This EPUB file cannot be read', { docs_topic: 'INVALID_MEDIA_FILE' });
    return { text };
  }),
];
