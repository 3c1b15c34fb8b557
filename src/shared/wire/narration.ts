import type { TimeStamp } from './time-stamp.ts';

/** What a book was made with, as the backend has noted it: any field may be missing. */
export interface RenderSummary {
  voices?: unknown;
  speeds?: unknown;
  engine?: unknown;
  language?: unknown;
  format?: unknown;
  lines?: unknown;
  words?: unknown;
  chapter_titles?: unknown;
  options?: unknown;
}

/** A story or an audiobook that was spoken to its end. */
export interface FinishedBook {
  job_id: string;
  title?: string | null;
  /** The file's name in the backend's store. */
  output: string;
  type: string;
  created_at?: TimeStamp | null;
  chapters?: number | null;
  duration_s?: number | null;
  /** Books from before these were recorded have none. */
  summary?: RenderSummary | null;
}

/** What the backend tells of a book that it can go on with. */
export interface UnfinishedBook {
  job_id: string;
  /** May be empty. */
  title: string;
  total_chapters: number;
}

/** A book that ended early, and that the backend can go on with. */
export interface InterruptedRenderJob extends UnfinishedBook {
  type: 'story' | 'audiobook';
  chapters_done: number;
  created_at?: number | string;
}

/** A chapter of a manuscript. */
export interface PlannedChapter {
  title: string;
  char_count: number;
}

/** A chapter that was spoken to be heard in advance. */
export interface ChapterPreview {
  title: string;
  output: string;
}

export interface FinishedBooks {
  jobs: readonly FinishedBook[];
}

export interface InterruptedRenderJobs {
  jobs?: readonly InterruptedRenderJob[];
}

export interface PlannedChapters {
  chapters: PlannedChapter[];
}

/** Where the backend keeps a cover. */
export interface StoredCover {
  path: string;
}

/** The manuscript in a file. */
export interface ImportedBook {
  text: string;
  /** As the file tells them. */
  title?: string;
  author?: string;
  /** Pages that tell of the edition only were left out. */
  lacks_imprint?: boolean;
}

/** What is told while the chapters of a book are spoken and become one file. Chapters count from 0. */
export type BookEvent =
  | { type: 'started'; chapters: number }
  | BookProgress
  | { type: 'chapter'; index: number; title: string; duration_s: number; duration_ms: number; cached?: true }
  | { type: 'chapter_error'; index: number; title: string; reason: string }
  | { type: 'assembling' }
  | { type: 'done'; output: string; cached_chapters: number; failed_chapters: number[] }
  /** The caller has hung up. */
  | { type: 'stopped' };

export interface BookProgress {
  type: 'progress';
  /** From 0 to 1. */
  fraction: number;
  eta_s?: number;
  /** How many seconds of sound come in a second. */
  rtf?: number;
  /** How long the last stretch of speech is. */
  chunk_s?: number;
}
