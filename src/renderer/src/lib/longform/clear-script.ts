import type { LongformDraft, ProjectMode } from './draft.ts';

export const isWritten = (text: string) => /\S/.test(text);

/** How much a clear would remove: a story's lines and the text that waits to become lines, or the one manuscript. */
export const scriptSize = (mode: ProjectMode, { script, lines, importText }: LongformDraft): number =>
  mode === 'audiobook' ? Number(isWritten(script)) : lines.length + Number(isWritten(importText));

/**
 * What is written next isn't the saved project any more, and must not be saved over it. Nor is it spoken by the characters
 * of a story that is gone.
 */
export const clearedScriptPatch = (mode: ProjectMode): Partial<LongformDraft> =>
  mode === 'stories' ? { importText: '', lines: [], cast: [], projectId: null } : { script: '', projectId: null };
