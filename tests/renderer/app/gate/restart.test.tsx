/*
 * Runs the dubbing and batch pages in the whole studio and takes the backend away and back beneath
 * them, by pushing the two statuses through the bridge. A half-typed translation and a watched
 * folder must outlast that, while leaving their page must end them. The two halves share one
 * studio, so the order of the steps counts.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { scenarios } from '#page/app/gate/dev/scenarios.ts';
import { BatchPage } from '#page/features/batch/batch-page.tsx';
import { WATCH_POLL_MS } from '#page/features/batch/watch/watch.ts';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { linesOf } from '#tests/support/page/dub-backend.ts';
import { openDub } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a restart of the backend ends nothing that was begun on a page, and leaving the page does', async () => {
  // Only intervals are faked, so the polling of the folder moves by hand while timeouts run in
  // real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const [ready, crashed] = scenarios['lost and found'];
  const watch = {
    pick: () => Promise.resolve({ token: 'key', path: '/films' }),
    scan: vi.fn(() => Promise.resolve([])),
    stop: vi.fn(() => Promise.resolve()),
  };
  const host = bridgeDouble({ watch, backend: { getStatus: () => Promise.resolve(ready) } });
  const away = async () => {
    host.push('backend:status', crashed);
    await expect.element(button('Retry')).toBeVisible();
  };
  const back = () => host.push('backend:status', ready);
  answerRequests({
    'GET /profiles': { body: [] },
    'GET /batch/jobs': { body: [] },
    'GET /engines/translation': { body: { active: 'argos', engines: [] } },
  });
  openDub(linesOf('One', 'Two'), { target: 'Spanish' });
  const { router } = await showStudio({ pages: { '/dub': DubPage, '/batch': BatchPage } });

  const pasted = page.getByRole('region', { name: tr('dub.paste_translation_title') }).getByRole('textbox');
  await button(tr('dub.paste_translation_btn')).click();
  await pasted.fill('Uno');
  await away();
  back();
  await expect.element(pasted).toHaveValue('Uno');

  await router.navigate({ to: '/batch' });
  await button(tr('batch.watch_folder')).click();
  const watching = page.getByText(tr('batch.watching', { folder: 'films' }), { exact: true });
  await expect.element(watching).toBeVisible();
  // How often the folder was read up to here is not fixed, so the later counts are taken relative
  // to this.
  const looks = watch.scan.mock.calls.length;
  await away();
  // A full interval passes with the backend away, and the folder must not be read.
  await vi.advanceTimersByTimeAsync(WATCH_POLL_MS);
  expect(watch.scan).toHaveBeenCalledTimes(looks);
  back();
  await expect.element(watching).toBeVisible();
  await vi.advanceTimersByTimeAsync(WATCH_POLL_MS);
  // One interval gives one more look: the watch goes on, and it wasn't started a second time
  // beside the first.
  expect(watch.scan).toHaveBeenCalledTimes(looks + 1);
  expect(watch.stop).not.toHaveBeenCalled();

  // Not awaited, because the navigation waits for the answer to the question whether to leave,
  // which is given on the next line.
  void router.navigate({ to: '/dub' });
  await button(tr('app.leave')).click();
  await expect.element(button(tr('dub.paste_translation_btn'))).toBeVisible();
  await expect.element(pasted).not.toBeInTheDocument();
  expect(watch.stop).toHaveBeenCalledWith('key');
});
