/*
 * Follows a model download through the hook that pages use, with the server replaced by answers
 * that the tests change as they go. A test sets the jobs or the catalogue and then refreshes the
 * job list, and the hook has to conclude from the two what became of the download. A job that
 * vanishes from the list says nothing by itself: only the catalogue can tell whether the model
 * arrived.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useNews } from '#page/lib/announce.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { ModelInstallSync } from '#page/lib/models/install-jobs.ts';
import { useModelInstall } from '#page/lib/models/use-model-install.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import type { ModelInstallJob } from '#page/lib/models/install-view.ts';

const REPO = 'ondrelle/voice';

/**
 * The handlers read these variables when a request comes in, so a test can assign new values after
 * the hook has been rendered.
 */
let jobs: ModelInstallJob[] = [];
let catalogue: Answer = {};
let post: () => Answer = () => ({ body: {} });

beforeEach(() => {
  queryClient.clear();
  jobs = [];
  // An accepted request puts a running job in the list, with 1 of 10 bytes, which is the 10 % that
  // the first test expects.
  post = () => {
    jobs = [job('downloading', { bytes_done: 1, total_bytes: 10 })];
    return { body: {} };
  };
});
afterEach(() => vi.unstubAllGlobals());

const job = (state: string, more: Partial<ModelInstallJob> = {}): ModelInstallJob => ({
  repo_id: REPO,
  state,
  ...more,
});
const shelf = (installed: boolean): Answer => ({ body: { models: [{ repo_id: REPO, role: 'tts', installed }] } });
/**
 * Has the job list fetched again at once, so that a test needn't wait for the next regular
 * refresh.
 */
const relist = () => queryClient.invalidateQueries({ queryKey: ['model-install-jobs'] });

async function installer() {
  const made = answerRequests({
    'GET /models/install/status': () => ({ body: { jobs } }),
    'GET /models': () => catalogue,
    'POST /models/install': () => post(),
    'POST /models/install/cancel': () => ({ body: {} }),
  });
  const onReady = vi.fn();
  const onFailed = vi.fn();
  const { result, act } = await renderHook(() => useModelInstall(REPO, { onReady, onFailed }), {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>
        <ModelInstallSync />
        {children}
      </QueryClientProvider>
    ),
  });
  const stage = () => result.current.view?.stage;
  // Waits until the job list has been asked for, so that a test doesn't start a download before
  // the hook is at work.
  await expect.poll(() => made).toContain('GET /models/install/status');
  const start = async () => {
    let how: string | undefined;
    // What start resolves to is carried out in a variable, because the callback of act returns
    // nothing.
    await act(async () => void (how = await result.current.start()));
    return how;
  };
  return { made, onReady, onFailed, act, stage, start, install: () => result.current };
}

test('a download is followed to its end, and counts as installed only once the model was seen', async () => {
  // Just the timeouts are faked, and they go on with real time, so that polling still works while
  // the test can skip ahead.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const { install, act, stage, start, onReady } = await installer();
  // With the catalogue unavailable, the end of the job can't be confirmed, so the view has to stay
  // at finishing and onReady must wait.
  catalogue = { status: 503, body: { detail: 'Starting' } };
  expect(await start()).toBe('started');
  expect(install().view).toMatchObject({ stage: 'downloading', pct: 10 });

  jobs = [];
  await act(relist);
  await expect.poll(stage).toBe('finishing');
  expect(onReady).not.toHaveBeenCalled();
  catalogue = shelf(true);
  await act(() => vi.advanceTimersByTimeAsync(3000));
  await expect.poll(stage).toBe('ready');
  expect(onReady).toHaveBeenCalledExactlyOnceWith(REPO);
});

test('a model that has been downloaded is read out, and one whose download was cut off isn’t', async () => {
  const { act, start } = await installer();
  const { result: news } = await renderHook(useNews);
  // The round without the model comes first: had it been announced, the count at the end would be
  // 2. As silence can't be polled for, that round waits for the catalogue to arrive instead.
  for (const installed of [false, true]) {
    await start();
    catalogue = shelf(installed);
    jobs = [];
    await act(relist);
    if (installed) await expect.poll(() => news.current.text).toBe(`${REPO}: Ready to use`);
    else await expect.poll(() => queryClient.getQueryData(['model-catalogue'])).toBeDefined();
  }
  expect(news.current.count).toBe(1);
});

test('a cancelled download ends as cancelled, and one that vanished without its model too', async () => {
  const { install, act, stage, start, onReady } = await installer();
  catalogue = shelf(false);
  for (const cancel of [true, false]) {
    await start();
    if (cancel) await act(() => install().cancel());
    jobs = [];
    await act(relist);
    await expect.poll(stage).toBe('cancelled');
  }
  expect(onReady).not.toHaveBeenCalled();
});

test('an old failure is not taken for the new try’s, and can be dismissed', async () => {
  jobs = [job('failed', { failed_at: 1, error: 'Old' })];
  const { install, act, stage, onFailed } = await installer();
  await expect.poll(stage).toBe('failed');
  // The request is accepted but adds no job, so the list still holds the failure from before the
  // retry. The view has to show queued in spite of it.
  post = () => ({ body: {} });
  await act(() => install().retry());
  expect(stage()).toBe('queued');

  // A later failed_at marks this failure as belonging to the new try. The old one was there from
  // the start and did not call onFailed, hence one call in total.
  jobs = [job('failed', { failed_at: 2, error: 'New' })];
  await act(relist);
  expect(install().view).toMatchObject({ stage: 'failed', reason: 'New' });
  expect(onFailed).toHaveBeenCalledOnce();
  await act(() => install().dismiss());
  expect(install().view).toBeNull();
  // Dismissing hides that one failure and not the model's later ones, so a newer failed_at brings
  // the view back.
  jobs = [job('failed', { failed_at: 3 })];
  await act(relist);
  expect(stage()).toBe('failed');
});

test('a refused start says why; a running download is joined without a request', async () => {
  const { install, act, start, made, onFailed } = await installer();
  post = () => ({ status: 409, body: { detail: 'No room' } });
  expect(await start()).toBeUndefined();
  expect(install().view).toMatchObject({ stage: 'failed', reason: 'No room' });
  expect(onFailed).toHaveBeenCalledOnce();

  jobs = [job('downloading', { bytes_done: 5 })];
  await act(relist);
  expect(install()).toMatchObject({ active: true, view: { stage: 'downloading' } });
  expect(await start()).toBe('joined');
  // The one request is the refused one; joining the running download sent none.
  expect(made.filter((line) => line === 'POST /models/install')).toHaveLength(1);
});
