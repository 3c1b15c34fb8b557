import type { LongformDraft, ProjectMode } from './draft.ts';

export const isWritten = (text: string) => /\S/.test(text);

/** How much a clear would remove: a story's lines and the text that waits to become lines, or the one manuscript. */
export const scriptSize = (mode: ProjectMode, { script, lines, importText }: LongformDraft): number =>
  mode === 'audiobook' ? Number(isWritten(script)) : lines.length + Number(isWritten(importText));

/** Everything but the words stays. What is written next must not be saved over the project that holds the old ones. */
export const clearedScriptPatch = (mode: ProjectMode): Partial<LongformDraft> => ({
  ...(mode === 'stories' ? { importText: '', lines: [] } : { script: '' }),
  projectId: null,
});
