import type { LongformDraft, ProjectMode } from './draft.ts';

export const isWritten = (text: string) => /\S/.test(text);

/** How much a clear would remove: a story's lines and the text that waits to become lines, or the one manuscript. */
export const scriptSize = (mode: ProjectMode, { script, lines, importText }: LongformDraft): number =>
  mode === 'audiobook' ? Number(isWritten(script)) : lines.length + Number(isWritten(importText));

/**
 * What is written next isn't the saved project any more: it must not be saved over it, and has another name. Nor is it
 * spoken by the characters of a story that is gone.
 */
export const clearedScriptPatch = (mode: ProjectMode, { projectId }: LongformDraft): Partial<LongformDraft> => ({
  ...(mode === 'stories' ? { importText: '', lines: [], cast: [] } : { script: '' }),
  ...(projectId !== null && { projectId: null, title: '' }),
});
