import type { CastMember, LongformOverrides, ProjectMode } from './documents.ts';

export type { CastMember, LongformOverrides, ProjectMode };

/** One line of a story: spoken by a character, or the title of a chapter. */
export interface StoryTrack {
  id: string;
  /** The id of a member of the cast. */
  character: string;
  text: string;
  /** null: the character's voice. */
  profileId: string | null;
  /** null: the story's speed. */
  speed?: number | null;
}

export interface RenderChapter {
  title: string;
  /** "cached": unchanged since an earlier render, and taken from it. */
  status: 'pending' | 'rendering' | 'done' | 'cached' | 'failed';
  duration_s?: number;
  duration_ms?: number;
  error?: string;
}

/** The document of one mode: a story's lines and cast, or a book's manuscript, with all that its sound is made by. */
export interface LongformDraft {
  /** The saved project that it was opened from or last saved as. */
  projectId: string | null;
  importText: string;
  cast: CastMember[];
  globalSpeed: number;
  metadata: Record<string, string>;
  loudness: 'off' | 'acx' | 'podcast';
  cover: { path: string; name: string; [field: string]: unknown } | null;
  lexicon: { word: string; pronunciation: string }[];
  overrides: LongformOverrides;
  /** Voices by the names that a manuscript calls them. */
  voiceCast: Record<string, string>;
  script: string;
  lines: StoryTrack[];
  title: string;
  voice: string | null;
  format: 'm4b' | 'mp3';
  language: string;
  /** The file of the last finished render, with the manuscript and chapters as they were then. */
  output: string;
  outputScript: string;
  /** What it was made from, as `renderMark` says it; empty when nobody knows. */
  outputMark: string;
  outputChapters: RenderChapter[];
  outputCachedChapters: number;
  outputFailedChapters: number;
}
