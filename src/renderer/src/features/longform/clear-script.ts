/** What clearing a long-form document touches. */
interface ClearableScript {
  script: string;
  importText: string;
  lines: readonly unknown[];
}
type LongformMode = 'stories' | 'audiobook';

/** The change that empties the document's script. */
export const clearedScriptPatch = (mode: LongformMode): Partial<ClearableScript & { lines: [] }> =>
  mode === 'stories' ? { importText: '', lines: [] } : { script: '' };

/** How much a clearing would take away; 0 needs no question first. */
export function scriptSize(mode: LongformMode, draft: ClearableScript): number {
  const pieces = (text: string) => (text.trim() ? 1 : 0);
  return mode === 'audiobook' ? pieces(draft.script) : draft.lines.length + pieces(draft.importText);
}
