import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { abortableDelay } from '../abortable-delay.ts';
import { describeError } from '../api/api-error.ts';
import { queryClient } from '../api/query-client.ts';
import { fetchModelCatalogue, modelMissing } from './catalogue.ts';
import { requestModelInstall, requestModelInstallCancel, useModelInstallJobs } from './install-jobs.ts';
import {
  describeInstall,
  isActiveInstall,
  stageOf,
  terminalInstallView,
  type InstallView,
  type ModelInstallJob,
} from './install-view.ts';
import { queryKeys } from '../api/query-keys.ts';

/** A download that is being followed to its end. */
interface Watch {
  /** The list tells of this download only when it was read at or after this time. */
  since: number;
  /** The failure of an earlier try, which the backend may still list. */
  staleFailure?: number | undefined;
  cancelRequested?: boolean;
  /** Why the backend would not start it. */
  refusal?: string;
  /** The job is over; whether the model is there has yet to be confirmed. */
  confirming?: boolean;
}

interface InstallCallbacks {
  onReady?: (repoId: string) => void;
  onFailed?: (view: InstallView, repoId: string) => void;
}

const CONFIRM_AGAIN_MS = 3000;
const failureOf = ({ failed_at }: ModelInstallJob) => failed_at ?? 0;
const findJob = (jobs: readonly ModelInstallJob[] | undefined, repoId: string | undefined) =>
  jobs?.find(({ repo_id }) => repo_id === repoId);

const placeholder = (state: string, bytes?: number): InstallView =>
  describeInstall({ repo_id: '', state, ...(bytes && { bytes_done: bytes, total_bytes: bytes }) });
const QUEUED = placeholder('downloading');
const CONFIRMING = { ...placeholder('downloading', 1), bytesDone: 0, totalBytes: null };

type Verdict = 'refused' | 'waiting' | 'running' | 'failed' | 'cancelled' | 'over';

function judge(watch: Watch, job: ModelInstallJob | undefined, listedAt: number): Verdict {
  if (watch.refusal !== undefined) return 'refused';
  if (isActiveInstall(job)) return 'running';
  if (listedAt < watch.since) return 'waiting';
  if (!job) return watch.cancelRequested ? 'cancelled' : 'over';
  const stage = stageOf(job);
  if (stage === 'failed') return failureOf(job) === watch.staleFailure ? 'waiting' : 'failed';
  return stage === 'cancelled' ? 'cancelled' : 'over';
}

/** Asks until the backend answers: a download whose model nobody has seen is no success. */
async function isInstalled(repoId: string, signal: AbortSignal): Promise<boolean> {
  for (;;) {
    try {
      return !modelMissing(await fetchModelCatalogue(signal), repoId);
    } catch {
      await abortableDelay(CONFIRM_AGAIN_MS, signal);
    }
  }
}

interface Tracking {
  /** Named by the last start; comes before the caller's. */
  chosen?: string;
  watch: Watch | null;
  /** How the last download ended. */
  outcome: InstallView | null;
  dismissedFailure?: number;
  /** A request is on its way. */
  busy: boolean;
}

/**
 * Starts and follows one model download from anywhere on the page. The backend forgets a download when it ends; its
 * end stays here until the next start or until it is dismissed.
 */
export function useModelInstall(repoId?: string | null, callbacks: InstallCallbacks = {}) {
  const [store] = useState(() => createStore<Tracking>(() => ({ watch: null, outcome: null, busy: false })));
  const { chosen, watch, outcome, dismissedFailure, busy } = useStore(store);
  const { data: jobs, dataUpdatedAt } = useModelInstallJobs({ awaited: watch !== null });

  const repo = chosen ?? repoId ?? undefined;
  const job = findJob(jobs, repo);
  const verdict = watch && !watch.confirming ? judge(watch, job, dataUpdatedAt) : null;
  const running = isActiveInstall(job);
  const confirming = watch?.confirming === true;

  const patchWatch = (patch: Partial<Watch>) =>
    store.setState((state) => ({ watch: state.watch && { ...state.watch, ...patch } }));

  const finish = useEffectEvent((view: InstallView) => {
    // Any wait before the next try is over when only this memory of the failure is left.
    store.setState({ watch: null, outcome: { ...view, retryAt: 0 } });
    if (repo && view.stage === 'ready') callbacks.onReady?.(repo);
    if (repo && view.stage === 'failed') callbacks.onFailed?.(view, repo);
  });

  const follow = useEffectEvent(() => {
    // A download started elsewhere is followed from here too.
    if (running && (!watch || confirming)) store.setState({ watch: { since: 0 }, outcome: null });
    else if (verdict === 'refused') finish(terminalInstallView('failed', watch?.refusal));
    else if (verdict === 'failed' && job) finish(describeInstall(job));
    else if (verdict === 'cancelled') finish(terminalInstallView('cancelled'));
    else if (verdict === 'over') patchWatch({ confirming: true });
  });
  useEffect(() => follow(), [running, verdict]);

  useEffect(() => {
    if (!confirming || !repo) return;
    const left = new AbortController();
    isInstalled(repo, left.signal).then(
      (installed) => {
        if (!left.signal.aborted) finish(terminalInstallView(installed ? 'ready' : 'cancelled'));
      },
      () => undefined,
    );
    return () => left.abort();
  }, [confirming, repo]);

  const refreshJobs = () => queryClient.invalidateQueries({ queryKey: queryKeys.modelInstallJobs });

  /** "joined" when the download already ran; nothing when there was none to start or it could not be. */
  async function start(target?: string): Promise<'joined' | 'started' | undefined> {
    const repository = target ?? repo;
    if (!repository || store.getState().busy) return undefined;
    const existing = findJob(jobs, repository);
    if (target) store.setState({ chosen: target });
    if (isActiveInstall(existing)) {
      store.setState({ watch: { since: 0 }, outcome: null });
      return 'joined';
    }
    const staleFailure = existing?.state === 'failed' ? failureOf(existing) : undefined;
    store.setState({ watch: { since: Infinity, staleFailure }, outcome: null, busy: true });
    try {
      await requestModelInstall(repository);
      patchWatch({ since: Date.now() });
      await refreshJobs();
      return 'started';
    } catch (error) {
      patchWatch({ refusal: describeError(error) });
      return undefined;
    } finally {
      store.setState({ busy: false });
    }
  }

  async function cancel(): Promise<void> {
    if (!repo) return;
    patchWatch({ cancelRequested: true });
    store.setState({ busy: true });
    try {
      await requestModelInstallCancel(repo);
    } catch {
      // The download goes on, as everyone can see.
      patchWatch({ cancelRequested: false });
    } finally {
      store.setState({ busy: false });
      refreshJobs().catch(() => undefined);
    }
  }

  function dismiss(): void {
    store.setState({ outcome: null, dismissedFailure: job && failureOf(job) });
  }

  function view(): InstallView | null {
    if (confirming) return CONFIRMING;
    if (watch) return job && verdict !== 'waiting' ? describeInstall(job) : QUEUED;
    return job?.state === 'failed' && failureOf(job) !== dismissedFailure ? describeInstall(job) : outcome;
  }

  return {
    repoId: repo,
    view: view(),
    active: running || watch !== null,
    busy,
    start,
    retry: () => start(),
    cancel,
    dismiss,
  };
}

export type ModelInstall = ReturnType<typeof useModelInstall>;
