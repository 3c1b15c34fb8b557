import type { LongformDraft } from '#page/lib/longform/draft.ts';

/** What every part of the two workspaces gets that edits the document. */
export interface DraftPanelProps {
  /** Rested: its words may be those of a moment ago. */
  draft: LongformDraft;
  disabled: boolean;
  onChange: (change: Partial<LongformDraft>) => void;
}

/** For parts with requests of their own: the page is locked while one runs. */
export interface BusyPanelProps extends DraftPanelProps {
  onBusy: (busy: boolean) => void;
}
