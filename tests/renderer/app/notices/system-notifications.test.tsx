/*
 * Runs the bell and its panel on three sources: system notes, the state of model downloads, and
 * long work published within the page. `show` mounts them with the pages a row can lead to. Most
 * tests open the panel by the bell, act on something in it and look at the call, request or route
 * that follows. Dismissed notes live in `localStorage` and answers in the shared query client, so
 * both are emptied before each test.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { SystemNotifications } from '#page/app/notices/system-notifications.tsx';
import { i18n } from '#page/i18n/index.ts';
import { notifyStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { publishLongformActivity, type LongformActivity } from '#page/lib/longform/longform-activity.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import type { SystemNote } from '#shared/wire/system-info.ts';

beforeEach(() => {
  queryClient.clear();
  localStorage.clear();
});
afterEach(() => {
  // The published work is held outside the mounted page and would still be there in the next test.
  publishLongformActivity(null, null);
  vi.unstubAllGlobals();
});

/**
 * The title is the id, so a row can be looked up by the name a test gave it.
 */
const note = (id: string, more: Partial<SystemNote> = {}): SystemNote => ({
  id,
  level: 'info',
  title: id,
  message: '',
  ...more,
});
const show = () =>
  showStudio({
    pages: {
      '/': () => null,
      '/settings/general': () => 'General',
      '/settings/models': () => null,
      '/stories': () => null,
    },
    frame: () => <SystemNotifications enabled />,
  });
/**
 * Found by its place, because its accessible name changes with what is going on.
 */
const bell = () => page.getByRole('button').first();
/**
 * Reads the rows afresh at each call, so that it can be polled.
 */
const notes = () =>
  page
    .getByRole('listitem')
    .elements()
    .map((row) => row.textContent);

test('the bell counts what is going on, and notes go away one by one, but errors stay', async () => {
  // The stored list holds an error, which must show all the same, a number, which is no id, and a
  // note that is rightly gone.
  localStorage.setItem('ondrelle.dismissed-system-notifications', JSON.stringify(['Broken', 7, 'Old']));
  // The browser sends no `storage` event to the window that did the writing, so the change is
  // announced by hand.
  notifyStorageKey('ondrelle.dismissed-system-notifications');
  const listed = [
    note('Old'),
    note('Broken', { level: 'error' }),
    ...Array.from({ length: 8 }, (_, index) => note(`Note ${index}`)),
  ];
  answerRequests({
    'GET /system/notifications': { body: { notifications: listed } },
    'GET /models/install/status': {
      body: { jobs: [{ repo_id: 'org/small-voice', state: 'failed', failed_at: 1, error: 'The disk is full' }] },
    },
  });
  await show();
  // Ten things count: "Broken", eight numbered notes and the failed download. "Old" has been
  // dismissed. Ten is shown as "9+".
  await expect.element(bell()).toHaveTextContent('9+');
  await expect.element(bell()).toHaveAccessibleName(/small-voice: Download failed/);
  await bell().click();
  // The failed download is not among the list items, which leaves "Broken" and the eight notes.
  await expect.poll(notes).toHaveLength(9);
  await expect.element(page.getByText(/small-voice · Download failed/)).toBeVisible();
  await page.getByRole('button', { name: 'Dismiss', exact: true }).click();
  await page.getByRole('button', { name: 'Dismiss Note 3' }).click();
  // Ten less the download and "Note 3" makes eight.
  await expect.element(bell()).toHaveTextContent('8');
  expect(page.getByRole('button', { name: 'Dismiss Broken' }).elements()).toEqual([]);
  // The number has dropped out, the older ids keep their order and the new one goes to the end.
  expect(JSON.parse(localStorage.getItem('ondrelle.dismissed-system-notifications')!)).toEqual([
    'Broken',
    'Old',
    'Note 3',
  ]);
});

test('a failed download keeps its buttons in sight where their words are long', async () => {
  const job = { repo_id: 'org/small-voice', state: 'failed', failed_at: 1, docs_topic: 'HF_MIRROR_UNREACHABLE' };
  answerRequests({
    'GET /system/notifications': { body: { notifications: [] } },
    'GET /models/install/status': { body: { jobs: [job] } },
  });
  // Registered before the change, so that English comes back even if the test fails.
  onTestFinished(() => void i18n.changeLanguage('en'));
  await i18n.changeLanguage('de');
  await show();
  await expect.element(bell()).toHaveTextContent('1');
  await bell().click();
  await expect.element(page.getByText('Spiegelserver für Hugging Face', { exact: true })).toBeVisible();
  const panel = page.getByRole('dialog').element();
  // Content that stuck out sideways would make `scrollWidth` the larger of the two.
  expect(panel.scrollWidth).toBe(panel.clientWidth);
});

test('a note leads to a page, a web address or a request, and never to a program', async () => {
  const { bridge } = bridgeDouble({
    backend: { getStatus: vi.fn(async () => ({ stage: 'ready', logTail: [] }) as never) },
    files: { openExternal: vi.fn(async () => undefined) },
  });
  const requests = answerRequests({
    'GET /system/notifications': {
      body: {
        notifications: [
          note('Site', { action: { type: 'link', target: 'https://example.com/news' } }),
          ...['file:///usr/bin/xterm', '/usr/bin/xterm', 'mailto:a@example.com'].map((target) =>
            note(target, { action: { type: 'link', target } }),
          ),
          note('Mend', { action: { type: 'api', target: '/system/mend', label: 'Mend it' } }),
          note('last-run-crash-9', { action: { type: 'navigate', target: 'logs' } }),
          note('Setting', { action: { type: 'navigate', target: 'settings' } }),
        ],
      },
    },
    'POST /system/mend': {},
    'POST /system/last-run-crash/ack': {},
  });
  const { router } = await show();
  // All seven notes count, including the three whose targets are not web addresses. Those three
  // have no button to follow, so only four rows remain below.
  await expect.element(bell()).toHaveTextContent('7');
  await bell().click();
  // Leaves out the buttons that dismiss a note, whose names begin with "Dismiss".
  const rows = page.getByRole('listitem').getByRole('button', { name: /^(?!Dismiss)/ });
  // "MendMend it" is the title and the label of the action, run together by `textContent`.
  await expect
    .poll(() => rows.elements().map((row) => row.textContent))
    .toEqual(['Site', 'MendMend it', 'last-run-crash-9', 'Setting']);

  await rows.nth(0).click();
  expect(bridge.files.openExternal).toHaveBeenCalledExactlyOnceWith('https://example.com/news');
  // The numbers count the buttons that can be followed, not the notes: 1 is "Mend" and 2 is
  // "last-run-crash-9".
  for (const [row, request] of [
    [1, 'POST /system/mend'],
    [2, 'POST /system/last-run-crash/ack'],
  ] as const) {
    // Following a row closes the panel, so it is opened anew for each one.
    await bell().click();
    await rows.nth(row).click();
    await expect.poll(() => requests).toContain(request);
  }
  await bell().click();
  await rows.nth(3).click();
  await expect.poll(() => router.state.location.pathname).toBe('/settings/general');
});

test('long work is followed and stopped from anywhere', async () => {
  // The notes can't be fetched, which is told in an alert. The long work comes from within the
  // page and must show regardless.
  answerRequests({ 'GET /system/notifications': { status: 500 } });
  const activity: LongformActivity = {
    mode: 'stories',
    title: '',
    stage: 'speaking',
    completed: 4,
    total: 4,
    percent: 90,
  };
  const [before, now] = [vi.fn(), vi.fn()];
  publishLongformActivity(activity, before);
  // The same work is published again with another way to stop it. Only the latest may be called,
  // hence no call of `before` and one of `now` at the end.
  publishLongformActivity({ ...activity }, now);
  const { router } = await show();
  await bell().click();
  await expect.element(page.getByText('Stories · Untitled story')).toBeVisible();
  await expect.element(page.getByText('Speaking chapter 4 of 4')).toBeVisible();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Something went wrong');

  const stop = page.getByRole('button', { name: 'Stop' });
  await page.getByText('Show progress').click();
  await expect.poll(() => router.state.location.pathname).toBe('/stories');
  // Going to the page closes the panel, and the work can still be stopped after opening it there
  // again.
  await expect.element(stop).not.toBeInTheDocument();
  await bell().click();
  await stop.click();
  expect([before.mock.calls.length, now.mock.calls.length]).toEqual([0, 1]);
});
