import * as v from 'valibot';
import { scriptChapters } from '#shared/utils/manuscript/chapters.ts';
import { readSound, soundValues } from '#shared/utils/stored.ts';
import type { UnfinishedBook } from '#shared/wire/narration.ts';
import { readDraft, writeDraft } from '../storage/local-store.ts';
import { restoreLongformDraft, type LongformDraft, type ProjectMode } from './draft.ts';
import { storyToSpans } from './story-spans.ts';

const MOST = 5;

const keyOf = (mode: ProjectMode, title: string, chapters: number) =>
  `${mode}:${title.trim().toLocaleLowerCase()}:${chapters}`;

const books = soundValues(soundValues(v.unknown()));
const write = (entries: [string, object][]) => writeDraft('begun-books', Object.fromEntries(entries));

/** What the last render has made may be as long as the book itself. */
const withoutOutput = (book: object): object =>
  Object.fromEntries(Object.entries(book).filter(([field]) => !field.startsWith('output')));

const othersThan = (key: string): [string, object][] =>
  Object.entries(readSound(books, readDraft('begun-books')))
    .filter(([other]) => other !== key)
    // Earlier versions kept all of it.
    .map(([other, book]) => [other, withoutOutput(book)]);

/** Keeps a book as it is when it begins to be spoken: somebody may go on with it when another one is open. */
export function keepBegun(mode: ProjectMode, draft: LongformDraft, chapters: number): void {
  const key = keyOf(mode, draft.title, chapters);
  write([...othersThan(key).slice(1 - MOST), [key, withoutOutput(draft)]]);
}

/** A book that is whole, or that nobody wants, will not be gone on with. */
export const forgetBegun = (mode: ProjectMode, title: string, chapters: number): void =>
  write(othersThan(keyOf(mode, title, chapters)));

export const begunBook = (mode: ProjectMode, { title, total_chapters }: UnfinishedBook): LongformDraft | null =>
  restoreLongformDraft(readSound(books, readDraft('begun-books'))[keyOf(mode, title, total_chapters)]);

const paragraphsOf = (mode: ProjectMode, { script, lines }: LongformDraft): string[] =>
  (mode === 'stories' ? lines.map(({ text }) => text) : script.split(/\r\n?|\n/)).filter((text) => /\S/.test(text));

/** Whether a document is still that book, also after some of it was written anew. */
function isSameBook(mode: ProjectMode, begun: LongformDraft, draft: LongformDraft): boolean {
  const written = new Set(paragraphsOf(mode, draft));
  const paragraphs = paragraphsOf(mode, begun);
  return paragraphs.filter((text) => written.has(text)).length * 2 >= paragraphs.length;
}

/** Whether a book that can be gone on with is the open one. `begun`: as it began, if that is known. */
export function isOpenBook(
  mode: ProjectMode,
  { title }: Pick<UnfinishedBook, 'title'>,
  begun: LongformDraft | null,
  open: LongformDraft,
): boolean {
  if (begun) return isSameBook(mode, begun, open);
  return title.trim() !== '' && title.trim() === open.title.trim();
}

/** The titles of the chapters that are spoken; words without a heading have none. */
export const spokenTitles = (mode: ProjectMode, draft: LongformDraft): string[] =>
  mode === 'stories'
    ? storyToSpans(draft.lines, draft.cast).map(({ title }) => title)
    : scriptChapters(draft.script)
        .filter(({ body }) => /\S/.test(body))
        .map(({ title }) => title ?? '');

/** What a book is called where others stand beside it: its title, else its first heading. It may have neither. */
export const bookName = (mode: ProjectMode, title: string, book: LongformDraft | null): string =>
  title.trim() || (book && spokenTitles(mode, book).find(Boolean)) || '';
