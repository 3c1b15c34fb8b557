import { joinFacts } from '#page/i18n/joined.ts';
import { fold } from '../format/fold.ts';
import { isWritten } from './clear-script.ts';
import type { LongformDraft, ProjectMode } from './draft.ts';
import type { ReadDocument } from './read-document.ts';

/** Whether an import would take something away. A story keeps its lines. */
export const importReplaces = (mode: ProjectMode, { script, importText }: LongformDraft): boolean =>
  isWritten(mode === 'stories' ? importText : script);

/**
 * The document with the text that was imported. All else stays, since it may be a corrected manuscript of the same book;
 * the saved project keeps the old one.
 */
export function importedDocument(
  mode: ProjectMode,
  draft: LongformDraft,
  { text, title, author }: ReadDocument,
): LongformDraft {
  if (mode === 'stories') return { ...draft, importText: text };
  const metadata = author && !draft.metadata.author?.trim() ? { ...draft.metadata, author } : draft.metadata;
  return { ...draft, script: text, title: draft.title.trim() ? draft.title : title, metadata, projectId: null };
}

/**
 * What the file is called, and the document that its text goes into: somebody may import another book into the one that is
 * open, whose name and cover it would then bear. Null when they agree, or when one of them doesn't tell.
 */
export function foreignName(
  { title, metadata }: LongformDraft,
  document: ReadDocument,
): { file: string; kept: string } | null {
  const pairs = [
    [document.title, title.trim()],
    [document.author, metadata.author?.trim()],
  ] as const;
  if (!pairs.some(([told, kept]) => told && kept && fold(told) !== fold(kept))) return null;
  return { file: joinFacts(pairs.map(([told]) => told)), kept: joinFacts(pairs.map(([, kept]) => kept)) };
}
