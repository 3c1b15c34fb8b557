import type { BackendWork } from '#shared/wire/health.ts';
import type { PlainKey } from '../../i18n/index.ts';
import type { AppActivityKind } from './activities.ts';

/** What a quit cuts off, by what people call it. */
const NAMES = [
  ['app.quit_call', 'call'],
  ['app.quit_film', 'film'],
  ['app.quit_queue', 'queue'],
  ['app.quit_download', 'download'],
  ['app.quit_recording', 'recording'],
  ['app.quit_speech', 'synthesis'],
  ['app.quit_book', 'longform'],
  ['app.quit_transcript', 'transcription', 'dictation'],
  ['app.quit_translation', 'translation'],
  ['app.quit_batch', 'batch', 'workflow'],
  ['app.quit_watch', 'watch'],
  ['app.quit_agent', 'agent'],
  ['app.quit_save', 'saving'],
] as const satisfies readonly (readonly [PlainKey, ...string[]])[];

export type WorkName = (typeof NAMES)[number][0];
type WorkKind = AppActivityKind | 'call' | 'film' | 'queue' | 'download' | 'watch';

export const workNames = (work: Readonly<Partial<Record<WorkKind, number>>>): WorkName[] =>
  NAMES.filter(([, ...kinds]) => kinds.some((kind: WorkKind) => (work[kind] ?? 0) > 0)).map(([name]) => name);

/**
 * By what the backend calls its work; null for what nobody misses, or what is counted by itself. A dictation loses
 * nothing: one into another program gets its last words before a quit, and any other keeps its sound until there is a
 * backend again.
 */
const BACKEND_NAMES: Readonly<Record<BackendWork, WorkName | null>> = {
  story: 'app.quit_book',
  audiobook: 'app.quit_book',
  dub: 'app.quit_film',
  generate: 'app.quit_speech',
  convert: 'app.quit_speech',
  effect: 'app.quit_speech',
  transcribe: 'app.quit_transcript',
  translate: 'app.quit_translation',
  export: 'app.quit_save',
  call: null,
  dictate: null,
  glossary: null,
  install: null,
  preview: null,
  previews: null,
};
const nameOf = new Map<unknown, WorkName | null>(Object.entries(BACKEND_NAMES));

/** One for each piece of work. */
export const backendWorkNames = (busy: readonly unknown[]): WorkName[] =>
  busy.flatMap((work) => nameOf.get(work) ?? []);
