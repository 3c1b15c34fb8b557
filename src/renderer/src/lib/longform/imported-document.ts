import { isWritten } from './clear-script.ts';
import { blankLongformDraft, type LongformDraft, type ProjectMode } from './draft.ts';
import type { ReadDocument } from './read-document.ts';

/** Whether an import would take something away. A story keeps its lines. */
export const importReplaces = (mode: ProjectMode, { script, output, importText }: LongformDraft): boolean =>
  mode === 'stories' ? isWritten(importText) : isWritten(script) || output !== '';

/** The document with what was imported. Another book is read in the same way, but has nothing else of the one before. */
export function importedDocument(
  mode: ProjectMode,
  draft: LongformDraft,
  { text, title, author }: ReadDocument,
): LongformDraft {
  if (mode === 'stories') return { ...draft, importText: text };
  const { voice, voiceCast, language, format, loudness, lexicon, overrides } = draft;
  const reading = { voice, voiceCast, language, format, loudness, lexicon, overrides };
  const book = importReplaces(mode, draft) ? { ...blankLongformDraft(), ...reading } : draft;
  const metadata = author && !book.metadata.author?.trim() ? { ...book.metadata, author } : book.metadata;
  return { ...book, script: text, title: book.title.trim() ? book.title : title, metadata, projectId: null };
}
