import { replaceEqualDeep } from '@tanstack/react-query';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { PublicFailure } from '../failure/public-failure.ts';
import { saveTroubleStore } from '../storage/save-trouble.ts';
import {
  blankLongformDraft,
  restoreLongformDraft,
  type LongformDraft,
  type ProjectMode,
  type RenderChapter,
} from './draft.ts';
import { followDocument, keepDocument, loadDocument } from './longform-drafts.ts';

/** How far a book is, by the backend's last word. */
export interface RenderProgress {
  /** From 0 to 1. */
  fraction: number;
  etaS: number | null;
  /** How long speaking takes, as a share of the speech. */
  rtf: number | null;
  /** Seconds of speech in the piece at work. */
  chunkS: number | null;
  receivedAt: number;
}

export interface LongformSessionState {
  drafts: Record<ProjectMode, LongformDraft>;
  /**
   * Another number for each document that is opened or imported, in whichever window. Its fields are new ones, or Ctrl+Z
   * would lead into the words of the one before.
   */
  documents: Record<ProjectMode, number>;
  /** The mode that is being spoken. */
  active: ProjectMode | null;
  /** The mode whose open document was spoken last: what became of it is told there, until another one is opened. */
  spoken: ProjectMode | null;
  /** What the book is called that is being spoken; may be empty. */
  activeName: string;
  /** It is the open one. */
  activeIsOpen: boolean;
  stage: '' | 'starting' | 'rendering' | 'assembling';
  completed: number;
  total: number;
  failed: number;
  error: string | null;
  failure: PublicFailure | null;
  storageError: boolean;
  chapters: RenderChapter[];
  stopped: boolean;
  progress: RenderProgress | null;
  startedAt: number | null;
  lastActivityAt: number | null;
}

const [stories, audiobook] = [loadDocument('stories'), loadDocument('audiobook')];

/** The two documents, and the one render that may run. */
export const longformSession = createStore<LongformSessionState>(() => ({
  drafts: { stories: stories.draft, audiobook: audiobook.draft },
  documents: { stories: stories.number, audiobook: audiobook.number },
  active: null,
  spoken: null,
  activeName: '',
  activeIsOpen: true,
  stage: '',
  completed: 0,
  total: 0,
  failed: 0,
  error: null,
  failure: null,
  storageError: saveTroubleStore.getState() === 'failed',
  chapters: [],
  stopped: false,
  progress: null,
  startedAt: null,
  lastActivityAt: null,
}));

/** Whether a story or an audiobook is being made. */
export const useNarrating = (): boolean => useStore(longformSession, ({ active }) => active !== null);

for (const mode of ['stories', 'audiobook'] as const)
  followDocument(mode, ({ draft, number }) => {
    const { drafts, documents } = longformSession.getState();
    longformSession.setState({
      drafts: { ...drafts, [mode]: replaceEqualDeep(drafts[mode], draft) },
      documents: { ...documents, [mode]: number },
    });
  });

saveTroubleStore.subscribe((trouble) => longformSession.setState({ storageError: trouble === 'failed' }));

const keep = (mode: ProjectMode): void =>
  keepDocument(mode, () => {
    const { drafts, documents } = longformSession.getState();
    return { draft: drafts[mode], number: documents[mode] };
  });

/** Also while a render runs, which gives the document its output. */
export function updateDraft(mode: ProjectMode, partial: Partial<LongformDraft>): void {
  const { drafts } = longformSession.getState();
  longformSession.setState({ drafts: { ...drafts, [mode]: { ...drafts[mode], ...partial } } });
  keep(mode);
}

/** Refused while a render runs: it speaks what the drafts hold. */
export function editLongform(mode: ProjectMode, partial: Partial<LongformDraft>): void {
  if (!longformSession.getState().active) updateDraft(mode, partial);
}

/** Once it is another, what was begun for the document, as an import, has lost its aim. */
export const documentNumber = (mode: ProjectMode): number => longformSession.getState().documents[mode];

/** Puts another document in place of the one that is open. False: a render runs, or it is none. */
export function replaceLongform(mode: ProjectMode, document: Partial<LongformDraft>): boolean {
  const draft = restoreLongformDraft({ ...blankLongformDraft(), ...document });
  const { active, spoken, drafts, documents } = longformSession.getState();
  if (!draft || active) return false;
  longformSession.setState({
    spoken: spoken === mode ? null : spoken,
    drafts: { ...drafts, [mode]: draft },
    // No two windows may give out the same.
    documents: { ...documents, [mode]: Math.max(documents[mode] + 1, Date.now()) },
  });
  keep(mode);
  return true;
}

export const dismissLongformError = (): void => longformSession.setState({ error: null, failure: null });
