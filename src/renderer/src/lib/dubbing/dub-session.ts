import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import type { FitOptions, TimingStrategy } from '#shared/wire/dubbing.ts';
import type { DubProject } from '#shared/wire/projects.ts';
import type { PublicFailure } from '../failure/public-failure.ts';
import type { TaskEvent } from '../tasks/event-stream.ts';
import { settleCueSources } from './cue-sources.ts';
import { keepDubDraft, readDubDraft } from './dub-draft.ts';
import { noteUnsavedChanges } from './saved-fields.ts';

export type DubPhase =
  | 'idle'
  | 'preparing'
  | 'transcribing'
  | 'translating'
  | 'generating'
  | 'importing'
  | 'cleaning'
  | 'mirroring'
  | 'editing'
  | 'done';
/** In these phases no step is at work. */
export const isSettled = (phase: DubPhase): boolean => phase === 'idle' || phase === 'editing' || phase === 'done';
export type DubRecovery = 'transcribing' | 'preparing' | 'generating';
export type VoiceMatch = 'per_line' | 'consistent';
export type TranslationQuality = 'fast' | 'autofit' | 'cinematic' | 'agent';
export type AgentCli = 'codex' | 'claude' | 'opencode' | 'pi';
export type DubInputIssue = 'no_audio' | 'invalid_media' | 'unsupported' | 'empty';

export type DubExportFormat = 'mp4' | 'wav' | 'mp3' | 'srt' | 'vtt' | 'ass' | 'stems' | 'clips';

/** Only what somebody has chosen. */
export interface DubExportOptions {
  format?: DubExportFormat;
  track?: string;
  excluded?: string[];
  preserveBg?: boolean;
  /** In percent. */
  bedLevel?: number;
  burn?: boolean;
  dual?: boolean;
  karaoke?: boolean;
  bitrate?: '128' | '192' | '256' | '320';
}

export interface DubTarget {
  lang: string;
  code: string;
}

/** The source that is being dubbed, its lines, and how the work on it stands. There is one at a time. */
export interface DubSession {
  jobId: string | null;
  /** The backend's task that prepares or speaks for this job. */
  taskId: string | null;
  /** A link's address, where the source came from one. */
  filename: string;
  /** 0 while it isn't known. */
  duration: number;
  inputType: 'video' | 'audio';
  phase: DubPhase;
  /** A step that was cut off and may still run on the backend. */
  recovery: DubRecovery | null;
  segments: DubSegment[];
  /** As it was recognised. */
  sourceLang: string;
  /** As somebody has chosen it. */
  sourceLanguage?: string | undefined;
  /** The English name of the language that the lines are shown in. */
  target: string;
  multiTargets: DubTarget[];
  quality: TranslationQuality;
  agentCli?: AgentCli | undefined;
  autoGlossary: boolean;
  reflectPass: boolean;
  condenseSuggest: boolean;
  dialect?: string | undefined;
  translationInstructions?: string | undefined;
  translationFallback?: boolean | undefined;
  dialectIgnored?: boolean | undefined;
  dialectUsed?: string | undefined;
  timingStrategy: TimingStrategy;
  voiceMatch: VoiceMatch;
  fitOptions?: FitOptions | undefined;
  numSpeakers?: number | undefined;
  steps?: number | undefined;
  guidance?: number | undefined;
  speed?: number | undefined;
  instruct?: string | undefined;
  /** Of the render that is on its way, and of the last one. */
  pendingTiming?: TimingStrategy | undefined;
  generatedTiming?: TimingStrategy | undefined;
  /** The languages that were spoken. */
  tracks: string[];
  /** By language and line: what each clip was made from. */
  fingerprintsByLang: Record<string, Record<string, string>>;
  /** By language: the task that spoke it last. The same lines may sound otherwise after another one. */
  rendersByLang: Record<string, string>;
  exportOptions?: DubExportOptions | undefined;
  project?: DubProject | undefined;
  /** Whether the project has all of this as it is now. An earlier version may not have noted it. */
  isSaved: boolean | undefined;
  inputIssue: DubInputIssue | null;
  subtitleImport?: { file: string; stats: Record<string, number> } | undefined;
  agentPass?: { stage: 'measuring' | 'rerendering' | 'adapting'; pass: number; remaining: number } | undefined;
  batchProgress?: { current: number; total: number; language: string } | undefined;
  /** Those that a run comes to after the one at work: where that is cut off, they still wait for their turn. */
  languagesLeft?: DubTarget[] | undefined;
  event: TaskEvent | null;
  /** A message, or a code that the page has words for. */
  error: string | null;
  failure: PublicFailure | null;
  /** The event of a step that found no model for recognising speech. */
  asrModelMissing: TaskEvent | null;
}

export const initial: DubSession = {
  jobId: null,
  taskId: null,
  filename: '',
  duration: 0,
  inputType: 'video',
  phase: 'idle',
  recovery: null,
  segments: [],
  sourceLang: '',
  target: 'Spanish',
  multiTargets: [],
  quality: 'fast',
  autoGlossary: true,
  reflectPass: true,
  condenseSuggest: false,
  timingStrategy: 'strict_slot',
  voiceMatch: 'per_line',
  tracks: [],
  fingerprintsByLang: {},
  rendersByLang: {},
  isSaved: false,
  inputIssue: null,
  event: null,
  error: null,
  failure: null,
  asrModelMissing: null,
};

export const dubSession = createStore<DubSession>(() => readDubDraft(initial));
noteUnsavedChanges(dubSession);
keepDubDraft(dubSession);

/** Whether a cancel waits for the backend's answer. Not part of the session: no reload may leave the page locked. */
export const dubCancelling = createStore<boolean>(() => false);

/** Every change of single fields goes through here. */
export function patch(value: Partial<DubSession>): void {
  const { segments } = value;
  const before = dubSession.getState().segments;
  dubSession.setState(segments ? { ...value, segments: settleCueSources(segments, before) } : value);
}

export const useDubSession = (): DubSession => useStore(dubSession);
export const useDubCancelling = (): boolean => useStore(dubCancelling);

/** A part of it, for whoever needn't be drawn anew with every letter that is typed into a line. */
export const useDub = <Part>(select: (session: DubSession) => Part): Part => useStore(dubSession, select);
