/*
 * Checks which remedy is offered for a failure topic: a link to a settings page, a button that
 * does the work in place, or nothing. The action is mounted on the root page of a small studio
 * whose other routes are plain placeholders, so a change of route can be read from the address
 * hash. Requests are answered by doubles, and the query cache and the hash are reset around the
 * tests because they outlive a single render.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { FailureAction } from '#page/components/failure/failure-action.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => {
  vi.unstubAllGlobals();
  location.hash = '';
});

const Other = () => 'Another page';
const show = (topic: string) =>
  showStudio({
    pages: {
      '/': () => (
        <div data-testid="action">
          <FailureAction topic={topic} />
        </div>
      ),
      '/settings/storage': Other,
      '/settings/models/asr': Other,
    },
    frame: Outlet,
  });
/**
 * A locator is resolved anew at each use, so this one serves whichever studio is mounted at the
 * time.
 */
const action = page.getByTestId('action');

test('each class offers its own fix, or none', async () => {
  const screen = await show('DISK_FULL');
  await expect
    .element(action.getByRole('link'))
    .toHaveAttribute('href', expect.stringMatching(/#\/settings\/storage$/));
  // Two mounted studios would both match the test id, so one is taken down before the next is
  // shown.
  await screen.unmount();
  for (const topic of ['INVALID_MEDIA_FILE', 'MEDIA_TOOL_MISSING']) {
    const { unmount } = await show(topic);
    await expect.element(action).toBeEmptyDOMElement();
    await unmount();
  }
});

test('memory is freed, and the rest in use told', async () => {
  answerRequests({
    'POST /system/flush-memory?unload_model=true': { body: { ram_after: 3.1, vram_after: 0, unloaded_model: true } },
  });
  await show('GPU_OOM');
  await action.getByRole('button').click();
  await expect.element(page.getByText(/RAM 3\.1 GB .* model unloaded/).first()).toBeVisible();
});

test('a missing speech-to-text model is downloaded in place; with none missing its page opens', async () => {
  const models = [
    { repo_id: 'a/tts', role: 'tts', installed: false },
    { repo_id: 'a/asr', role: 'ASR', installed: false },
  ];
  let jobs: object[] = [];
  answerRequests({
    'GET /setup/recommendations': () => ({ body: { models } }),
    'GET /models/install/status': () => ({ body: { jobs } }),
    'POST /models/install': async (request) => {
      // The job echoes what was asked for and has failed already, so the next reading of the
      // status reports the failure. Its docs_topic is a failure topic of its own, and that is what
      // brings the storage link into the alert.
      jobs = [
        { ...(await request.json()), state: 'failed', error: 'No room', docs_topic: 'DISK_SPACE_LOW', failed_at: 1 },
      ];
      return { body: {} };
    },
  });
  await show('REFERENCE_STT_MISSING');
  await action.getByRole('button').click();
  await expect.element(action.getByRole('alert')).toHaveTextContent('Download failed');
  await expect
    .element(action.getByRole('link'))
    .toHaveAttribute('href', expect.stringMatching(/#\/settings\/storage$/));
  await action.getByRole('button', { name: 'Dismiss' }).click();

  // The answer is built from this array on each request, so changing the entry is enough. The tts
  // model is still missing, yet the click must now open the speech-to-text page instead of
  // starting a download.
  models[1]!.installed = true;
  await action.getByRole('button').click();
  await expect.poll(() => location.hash).toBe('#/settings/models/asr');
});
