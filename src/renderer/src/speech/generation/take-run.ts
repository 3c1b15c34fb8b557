import type { QueryKey } from '@tanstack/react-query';
import type { StoreApi } from 'zustand/vanilla';
import { announce } from '#page/lib/announce.ts';
import { toast, type ToastOptions } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { backendUnreachable } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { recordActionBreadcrumb } from '#page/lib/diagnostics/breadcrumbs.ts';
import { failureTopicOf } from '#page/lib/failure/catalogue.ts';
import { isGuest } from '#page/lib/guest.ts';
import { missingModelOf } from '#page/lib/models/missing-model.ts';
import type { TakeSituation } from './compose-take.ts';
import { speechKinds } from '../speech-kinds.ts';
import { followModel } from './follow-model.ts';
import { IDLE, NO_ERROR, NO_PROGRESS, type TakeRunState } from './take-state.ts';
import { throttled } from './throttled.ts';

const TIMER_TICK_MS = 100;
const PROGRESS_THROTTLE_MS = 100;
const READY_NOTICE = 'take-ready';

function messageOf(error: unknown): string {
  if (isAbortError(error)) return tr('tts_errors.timeout');
  return missingModelOf(error) ? tr('tts_errors.model_not_downloaded') : describeError(error);
}

const refresh = (queryKey: QueryKey) => void queryClient.invalidateQueries({ queryKey }).catch(() => undefined);

/** On pages that don't show the newest take, the way to the one that does. */
function leadingThere({ request }: TakeSituation): ToastOptions {
  const { path } = speechKinds[request ? 'design' : 'clone'];
  const showing = request?.greeting ? [speechKinds.design] : Object.values(speechKinds);
  if (showing.some((kind) => location.hash.startsWith(`#${kind.path}`))) return {};
  return { action: { label: tr('common.open'), onClick: () => void (location.hash = path) } };
}

/** Makes takes, one at a time. The checks come before: here only another voice that is being made stands in the way. */
export function createTakeRun(store: StoreApi<TakeRunState>) {
  let stop: (() => void) | null = null;
  let ended = Promise.resolve();

  /** The place for the next take is free once the request of the last one has ended. */
  async function start(situation: TakeSituation): Promise<void> {
    const { request } = situation;
    const { greeting } = store.getState();
    if (greeting !== null) {
      // These words are on their way already.
      if (request?.text === greeting) return;
      store.setState({ greeting: null });
      stop?.();
      await ended;
    }
    ended = make(situation);
    await ended;
  }

  async function make(situation: TakeSituation): Promise<void> {
    const release = acquireSynthesis();
    if (!release) {
      toast.info(tr('tts_errors.generation_in_progress'));
      return;
    }
    const step = situation.request ? 'generate:design' : 'generate:clone';
    recordActionBreadcrumb(`${step}:start`);
    const greeting = situation.request?.greeting ? situation.request.text : null;
    store.setState({ ...IDLE, isGenerating: true, greeting }, true);
    // The last take's notice would stay as it is, and the next one be read to nobody.
    toast.dismiss(READY_NOTICE);
    announce(tr('clone.generating_status'));

    const started = performance.now();
    const clock = setInterval(
      () => store.setState({ elapsedSeconds: Math.round((performance.now() - started) / 100) / 10 }),
      TIMER_TICK_MS,
    );
    const abort = new AbortController();
    const over = new AbortController();
    let cancelled = false;
    stop = () => {
      cancelled = true;
      recordActionBreadcrumb(`${step}:cancel`);
      abort.abort();
    };
    let modelLoaded = false;
    void followModel(over.signal, ({ loading, modelStage, modelProgress }) => {
      if (loading || modelStage) modelLoaded = true;
      const { stage } = store.getState();
      const now = loading ? 'loading' : 'generating';
      store.setState({ modelStage, modelProgress, stage: stage === 'receiving' ? stage : now });
    });
    const arriving = throttled(
      (progress: number) => store.setState({ progress, stage: 'receiving' }),
      PROGRESS_THROTTLE_MS,
    );

    try {
      // Not needed before the first take, and so not part of the start. Guests get it from where takes are made.
      const { makeTake } = await import('./make-take.ts').catch((error: unknown) => {
        throw isGuest() ? backendUnreachable() : error;
      });
      await makeTake(situation, {
        signal: abort.signal,
        onProgress: (percent) => arriving.call(percent),
        modelLoaded: () => modelLoaded,
      });
      recordActionBreadcrumb(`${step}:complete`);
      const news = situation.request?.greeting ? 'demo.first_take' : 'tts.generationComplete';
      toast.success(tr(news), { id: READY_NOTICE, ...leadingThere(situation) });
      for (const key of [queryKeys.history, queryKeys.loadedModels, queryKeys.engines]) refresh(key);
    } catch (error) {
      if (cancelled) {
        announce(tr('clone.generating_stopped_status'));
        return;
      }
      recordActionBreadcrumb(`${step}:error`);
      store.setState({ error: messageOf(error), errorTopic: failureTopicOf(error) ?? null, cause: error });
      // The page still took the model for installed: once it knows better, it offers the download.
      if (missingModelOf(error)) for (const key of [queryKeys.modelCatalogue, queryKeys.engines]) refresh(key);
    } finally {
      stop = null;
      over.abort();
      clearInterval(clock);
      arriving.stop();
      release();
      store.setState({ isGenerating: false, greeting: null, ...NO_PROGRESS });
      refresh(queryKeys.modelStatus);
    }
  }

  return {
    start,
    /** Refuses a take with a message in the place of a failure. */
    refuse: (error: string): void => store.setState({ ...NO_ERROR, error }),
    clearError: (): void => store.setState(NO_ERROR),
    cancel: (): void => stop?.(),
  };
}
