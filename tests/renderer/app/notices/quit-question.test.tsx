/*
 * Plays the host's part in a quit: `ask` sends `app:flush-persistence`, and the answer is `true`
 * to go ahead or `false` to wait for the dialog. `show` decides whether saving works, mounts the
 * question and hands back `ask` with the spies for restarting and closing. The tests then let work
 * run in the places it can come from: activities, the dubbing session, the query cache and the
 * backend's own report. Those places are shared by the tests, so work begun in one is ended there.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { QuitQuestion } from '#page/app/notices/quit-question.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { beginAppActivity, endBeforeQuit } from '#page/lib/backend/activities.ts';
import { patch } from '#page/lib/dubbing/dub-session.ts';
import { saveLocalFile } from '#page/lib/files/save.ts';
import { saveNow } from '#page/lib/storage/page-storage.ts';
import { saveTroubleStore } from '#page/lib/storage/save-trouble.ts';
import type { SaveResult } from '#shared/wire/files.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

// Keeps the real functions but lets a test override them, as `show` does with `saveNow`.
vi.mock('#page/lib/storage/page-storage.ts', { spy: true });

const unsaved = page.getByRole('dialog', { name: tr('app.quit_unsaved') });
const cutsOff = page.getByRole('dialog', { name: tr('app.quit_running') });
const named = () =>
  page
    .getByRole('dialog')
    .getByRole('listitem')
    .elements()
    .map((item) => item.textContent);
const quitAnyway = () => page.getByRole('button', { name: tr('app.quit_anyway') }).click();

async function show(diskIsFull: boolean) {
  vi.mocked(saveNow).mockResolvedValue(!diskIsFull);
  // The second argument replaces the state instead of merging into it, as the state is a plain
  // value.
  saveTroubleStore.setState(diskIsFull ? 'failed' : null, true);
  const install = vi.fn(async () => {});
  let cancelSave = () => {};
  // The save stays open until the test cancels it, like a file dialog that nobody has answered
  // yet.
  const saveData = () => new Promise<SaveResult>((resolve) => (cancelSave = () => resolve({ canceled: true })));
  const host = bridgeDouble({ updates: { install }, files: { saveData } });
  answerRequests({});
  await showStudio({ pages: { '/': () => null }, frame: QuitQuestion });
  const ask = (restarts: boolean, bySignal = false, backendStays = false) =>
    host.ask('app:flush-persistence', restarts, bySignal, backendStays);
  // `cancelSave` is wrapped so that the variable is read when called. Handed over directly, it
  // would still be the empty function from before any save began.
  return { ask, install, close: host.bridge.window.close, cancelSave: () => cancelSave() };
}

test('a quit that cuts something off names it and waits; neither a restart that has asked nor a signal does', async () => {
  const { ask, close, cancelSave } = await show(false);
  expect(await ask(false)).toEqual([true]);
  // A conversion listens and speaks, and is one thing.
  const ends = [beginAppActivity('conversion'), beginAppActivity('synthesis')];
  patch({ phase: 'preparing' });
  // Its dialog is open.
  const saved = saveLocalFile(new Blob(['words']), 'words.txt');
  queryClient.setQueryData(queryKeys.callList, [{ id: 'a', status: 'in_progress' }]);
  queryClient.setQueryData(queryKeys.modelInstallJobs, [{ repo_id: 'a/b', state: 'downloading' }]);
  queryClient.setQueryData(queryKeys.batchJobs('active'), [{ id: 'c', status: 'queued' }]);
  // Seven things run and six are named, as conversion and synthesis both count as `speech`. The
  // comparison fixes the order as well.
  const all = (['call', 'film', 'queue', 'download', 'speech', 'save'] as const).map((kind) => tr(`app.quit_${kind}`));
  await expect.poll(() => ask(false)).toEqual([false]);
  await expect.poll(named).toEqual(all);
  // Both are let through with all that work still running, and the dialog from the earlier
  // question goes away.
  expect([await ask(true), await ask(false, true)]).toEqual([[true], [true]]);
  await expect.element(cutsOff).not.toBeInTheDocument();

  await ask(false);
  await expect.element(cutsOff).toBeVisible();
  // `saved` settles only after the cancel. Awaiting it first would hang the test.
  cancelSave();
  await saved;
  queryClient.removeQueries({ queryKey: queryKeys.callList });
  queryClient.setQueryData(queryKeys.modelInstallJobs, []);
  queryClient.setQueryData(queryKeys.batchJobs('active'), []);
  patch({ phase: 'idle' });
  for (const end of ends) end();
  // All the work has ended while the dialog was open, and its button must still close the window.
  await quitAnyway();
  expect(close).toHaveBeenCalledOnce();
});

test('what another device has made is asked about by its name, trifles are not', async () => {
  const { ask } = await show(false);
  // The answer is a function that reads this variable at each request, so a new value counts from
  // the next request on.
  let busy = ['previews', 'preview'];
  answerRequests({ 'GET /system/activity': () => ({ body: { inflight: busy.length, busy, idle_seconds: 0 } }) });
  expect(await ask(false)).toEqual([true]);
  // "preview" was let through above, so it is "audiobook" that makes the difference.
  busy = ['preview', 'audiobook'];
  // A restart has asked, a signal waits for nobody, and where only the window goes the backend stays.
  const ends = [await ask(true), await ask(false, true), await ask(false, false, true)];
  expect([...ends, await ask(false)]).toEqual([[true], [true], [true], [false]]);
  await expect.poll(named).toEqual([tr('app.quit_elsewhere', { work: tr('app.quit_book') })]);
  // Nobody asks again here: the open dialog learns by itself that the work is over.
  busy = [];
  await expect.element(cutsOff).toHaveTextContent(tr('app.quit_running_done'));
});

test.each([
  ['a restart', true],
  ['a quit, also after a restart that was given up,', false],
])('while nothing can be saved %s goes on as such after “Quit anyway”', async (_, restarts) => {
  const { ask, install, close } = await show(true);
  // Each row begins with a restart that is given up. Were it remembered, the quit in the second
  // row would call `install` instead of `close`.
  await ask(true);
  await page.getByRole('button', { name: tr('app.quit_stay') }).click();
  await expect.element(unsaved).not.toBeInTheDocument();
  await ask(restarts);
  await quitAnyway();
  await expect.poll(() => (restarts ? install : close)).toHaveBeenCalledOnce();
  expect(restarts ? close : install).not.toHaveBeenCalled();
});

test('one answer is enough for what can’t be saved and what is cut off', async () => {
  const { ask, close } = await show(true);
  const endTake = beginAppActivity('synthesis');
  const end = vi.fn();
  // Registers `end` to run when the quit goes ahead, and gives back the function that takes it off
  // again.
  const endsNoMore = endBeforeQuit(end);
  await ask(false);
  await expect.element(unsaved).toBeVisible();
  expect(named()).toEqual([tr('app.quit_speech')]);
  await expect.element(unsaved).toHaveTextContent(tr('app.quit_unsaved_body'));
  // The dialog follows the state while it is open, so the words change from "failed" to "slow"
  // without a new question.
  saveTroubleStore.setState('slow', true);
  await expect.element(unsaved).toHaveTextContent(tr('app.quit_slow_body'));
  // Somebody may still stay.
  expect(end).not.toHaveBeenCalled();
  await quitAnyway();
  expect(close).toHaveBeenCalledOnce();
  // The answer has already been given, so this question brings no dialog back, and `end` has run
  // exactly once.
  await ask(false);
  expect(end).toHaveBeenCalledOnce();
  endsNoMore();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  endTake();
});
