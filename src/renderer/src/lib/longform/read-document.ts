import { readTextBytes } from '#shared/utils/guess-encoding.ts';
import { withLineFeeds } from '#shared/utils/manuscript/chapters.ts';
import { readTextFile } from '#shared/utils/manuscript/read-text-file.ts';
import type { ImportedBook } from '#shared/wire/narration.ts';
import * as audiobookRoutes from '#shared/wire/routes/audiobook.ts';
import { i18n, tr } from '../../i18n/index.ts';
import { apiJson } from '../api/client.ts';
import { readChosen } from '../api/lost-file.ts';
import { parseSrt } from './captions.ts';
import type { ProjectMode } from './draft.ts';
import { joinWrappedLines } from './wrapped-lines.ts';

export interface ReadDocument {
  text: string;
  /** As a book's file tells them. */
  title: string;
  author: string;
  /** Pages that tell of the edition only were left out. */
  lacksImprint: boolean;
}

const asText = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/** More than the longest novels take. The page stands still while it reads. */
const MOST_BYTES = 16 * 1024 * 1024;

async function bytesOf(file: File): Promise<Uint8Array> {
  if (file.size > MOST_BYTES) throw new Error(tr('scriptEdit.invalid_size'));
  return new Uint8Array(await readChosen(file));
}

function decoded(text: string | undefined): string {
  if (text === undefined) throw new Error(tr('scriptEdit.unknown_encoding'));
  return text;
}

/** A story can be written without the speech service. */
async function readHere(file: File): Promise<ImportedBook> {
  const { text, lacksImprint } = readTextFile(await bytesOf(file), file.name, i18n.language);
  return { text: decoded(text), lacks_imprint: lacksImprint };
}

/** The words of a book, a text or a film's captions, with the chapters that the file tells of. */
export async function readDocument(mode: ProjectMode, file: File, signal: AbortSignal): Promise<ReadDocument> {
  if (/\.(?:srt|vtt)$/i.test(file.name))
    return {
      text: checked(parseSrt(decoded(readTextBytes(await bytesOf(file), i18n.language)))),
      title: '',
      author: '',
      lacksImprint: false,
    };
  const isOwn = mode === 'stories' && /\.(?:txt|md)$/i.test(file.name);
  const { text, title, author, lacks_imprint } = isOwn
    ? await readHere(file)
    : await apiJson(audiobookRoutes.unpack, { form: { file }, signal });
  return {
    text: joinWrappedLines(checked(text)),
    title: asText(title),
    author: asText(author),
    lacksImprint: lacks_imprint === true,
  };
}

function checked(text: unknown): string {
  if (typeof text !== 'string' || !text.trim()) throw new Error(tr('scriptEdit.invalid_text'));
  // As the fields have it that show it.
  return withLineFeeds(text);
}
