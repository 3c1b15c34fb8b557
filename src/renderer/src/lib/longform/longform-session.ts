import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { PublicFailure } from '../failure/public-failure.ts';
import { DEFAULT_OVERRIDES, type ProjectMode } from './documents.ts';
import type { LongformDraft, RenderChapter } from './draft.ts';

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
  /** The mode that is being spoken. */
  active: ProjectMode | null;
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

export const blankLongformDraft = (): LongformDraft => ({
  projectId: null,
  importText: '',
  cast: [],
  globalSpeed: 1,
  metadata: {},
  loudness: 'off',
  cover: null,
  lexicon: [],
  overrides: { ...DEFAULT_OVERRIDES },
  voiceCast: {},
  script: '',
  lines: [],
  title: '',
  voice: null,
  format: 'm4b',
  language: 'Auto',
  output: '',
  outputScript: '',
  outputChapters: [],
  outputCachedChapters: 0,
  outputFailedChapters: 0,
});

/** The two documents, and the one render that may run. */
export const longformSession = createStore<LongformSessionState>(() => ({
  drafts: { stories: blankLongformDraft(), audiobook: blankLongformDraft() },
  active: null,
  stage: '',
  completed: 0,
  total: 0,
  failed: 0,
  error: null,
  failure: null,
  storageError: false,
  chapters: [],
  stopped: false,
  progress: null,
  startedAt: null,
  lastActivityAt: null,
}));

export const useLongformSession = (): LongformSessionState => useStore(longformSession);

export function updateDraft(mode: ProjectMode, partial: Partial<LongformDraft>): void {
  const { drafts } = longformSession.getState();
  longformSession.setState({ drafts: { ...drafts, [mode]: { ...drafts[mode], ...partial } } });
}

/** Refused while a render runs: it speaks what the drafts hold. */
export function editLongform(mode: ProjectMode, partial: Partial<LongformDraft>): void {
  if (!longformSession.getState().active) updateDraft(mode, partial);
}
