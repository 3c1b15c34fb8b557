import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { agentIds } from '#shared/wire/agents.ts';

export interface TranslationRow {
  /** Of the line. */
  id: string;
  source: string;
  text?: string | undefined;
  error?: string | undefined;
}

export type TranslationRunStatus = 'running' | 'complete' | 'failed' | 'cancelled';

/** One translation of a dub's lines, or one pass that fits them to their time. */
export interface TranslationRun {
  id: string;
  jobId: string;
  /** An agent program, or else the translation engine. */
  agent: string;
  /** As the translator was told it: a code for an engine, a name for an agent. */
  target: string;
  purpose: 'translate' | 'fit';
  retry?: (() => void) | undefined;
  rows: TranslationRow[];
  status: TranslationRunStatus;
  startedAt: number;
  endedAt?: number;
  /** What an agent program has printed. */
  logs: string;
  /** How much of its beginning is no longer kept. */
  logsDropped: number;
  error?: string | undefined;
}

const MAX_LOG_CHARS = 250_000;

interface TranslationActivity {
  runs: TranslationRun[];
  tab: 'output' | 'logs';
  /** Who has closed them sees them again with the next one. */
  open: boolean;
}

/** They are gone with the page. */
export const translationActivity = createStore<TranslationActivity>(() => ({ runs: [], tab: 'output', open: false }));
export const useTranslationActivity = () => useStore(translationActivity);

/** The translations of the dub that is open, and whatever is still at work for another one. */
export const shownRuns = ({ runs }: Pick<TranslationActivity, 'runs'>, jobId: string | null): TranslationRun[] =>
  runs.filter((run) => run.jobId === jobId || run.status === 'running');

/** Only agent programs tell what they do. */
export const isByProgram = ({ agent }: Pick<TranslationRun, 'agent'>): boolean => agentIds.some((id) => id === agent);

export function startTranslationRun(
  run: Pick<TranslationRun, 'jobId' | 'agent' | 'target' | 'purpose' | 'rows' | 'retry'>,
): string {
  const id = crypto.randomUUID();
  const started: TranslationRun = { ...run, id, status: 'running', startedAt: Date.now(), logs: '', logsDropped: 0 };
  translationActivity.setState(({ runs, tab }) => {
    const earlier = runs.filter(({ jobId }) => jobId === run.jobId);
    const first = isByProgram(run) ? 'logs' : 'output';
    return { runs: [...earlier, started], tab: earlier.length > 0 ? tab : first, open: true };
  });
  return id;
}

const change = (id: string, next: (run: TranslationRun) => Partial<TranslationRun>) =>
  translationActivity.setState(({ runs }) => ({
    runs: runs.map((run) => (run.id === id ? { ...run, ...next(run) } : run)),
  }));

export const updateTranslationRun = (id: string, update: Partial<TranslationRun>): void => change(id, () => update);

export const appendTranslationLog = (id: string, text: string): void =>
  change(id, ({ status, logs, logsDropped }) => {
    if (status !== 'running') return {};
    const all = logs + text;
    const kept = all.slice(-MAX_LOG_CHARS);
    return { logs: kept, logsDropped: logsDropped + all.length - kept.length };
  });

export const finishTranslationRun = (
  id: string,
  status: Exclude<TranslationRunStatus, 'running'>,
  error?: string,
): void => change(id, () => ({ status, error, endedAt: Date.now() }));
