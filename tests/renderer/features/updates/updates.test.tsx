/*
 * Shows the update pill, the update settings, the restart question and the toasts together, as one
 * page on a doubled bridge. `show` answers the first read of the state, and after that tests push
 * new states through `tell` and watch the corner and the settings follow. Requests are answered by
 * route, because the restart question counts the work the backend reports together with what runs
 * in the page. The query cache and the dub session are shared by the module and are reset after
 * each test.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { OndrelleBridge } from '#bridge/table.ts';
import { StopQuestion } from '#page/app/notices/stop-question.tsx';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { UpdatePill } from '#page/features/updates/pill/update-pill.tsx';
import { UpdateSettings } from '#page/features/updates/settings/update-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { initial } from '#page/lib/dubbing/session-fields.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { callRecord } from '#tests/support/page/call-events.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  queryClient.clear();
  // The second argument replaces the whole state instead of merging, so a field that a test has
  // set cannot linger.
  dubSession.setState(initial, true);
});

const releasesPage = 'https://code.invalid/ondrelle/releases';
/**
 * Without a time of the last check the page asks for one instead of claiming to be up to date.
 */
const unchecked: UpdateState = { status: 'idle', currentVersion: '1.4.0', progress: 0, releasesPage };
const idle: UpdateState = { ...unchecked, lastCheckedAt: 1 };
const offered: UpdateState = { ...idle, status: 'available', availableVersion: '1.5.0', notes: '- Faster' };
const ready: UpdateState = { ...offered, status: 'downloaded', progress: 100 };
/**
 * Keeps the version and the notes of the offer, which the failure headlines and the retry can
 * still use.
 */
const failed: UpdateState = { ...offered, status: 'error' };

/**
 * Members given by a test come last and so override the defaults. `getState` goes on giving the
 * first state; later ones arrive only by `tell`.
 */
async function show(state: UpdateState, members: Partial<OndrelleBridge['updates']> = {}) {
  const host = bridgeDouble({
    updates: {
      getState: async () => state,
      install: vi.fn(async () => {}),
      listReleases: async () => [],
      ...members,
    },
  });
  await render(
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <header>
          <UpdatePill />
        </header>
        <main>
          <UpdateSettings />
        </main>
        <StopQuestion />
        <Toaster />
      </KitProvider>
    </QueryClientProvider>,
  );
  return { ...host, tell: (next: UpdateState) => host.push('updates:state', next) };
}

const settings = page.getByRole('main');
const card = settings.getByRole('region', { name: 'Updates' });
const pill = page.getByRole('banner').getByRole('button');
const panel = page.getByRole('dialog');
/**
 * Prefers the label to the text, so that buttons with only an icon have a name here too.
 */
const namesIn = (place: typeof card) =>
  place
    .getByRole('button')
    .elements()
    .map((one) => one.getAttribute('aria-label') ?? one.textContent);

/** What the corner says, what the settings say, and what can be done there. */
const states: [corner: string | null, headline: string, buttons: string[], state: UpdateState][] = [
  [null, 'Check whether there is a newer version', ['Check now'], unchecked],
  [null, 'Ondrelle is up to date (v1.4.0)', ['Check now'], idle],
  [null, 'Checking for updates…', [], { ...offered, status: 'checking' }],
  ['Update', 'Version 1.5.0 is available', ['Download'], offered],
  [null, 'Version 1.5.0 is available', ['Download'], { ...offered, dismissedVersion: '1.5.0' }],
  ['Update', 'Version 1.5.0 is available', ['Download'], { ...offered, dismissedVersion: '1.4.9' }],
  ['42%', 'Downloading update: 42%', [], { ...offered, status: 'downloading', progress: 41.6 }],
  ['Restart', 'Version 1.5.0 is downloaded and checked', ['Restart to update'], ready],
  [null, 'Version 1.5.0 is downloaded and checked', ['Restart to update'], { ...ready, dismissedVersion: '1.5.0' }],
  ...(
    [
      ['The check for updates failed. Try again.', { errorKind: 'check', error: 'Lookup failed (404)' }],
      ['GitHub does not answer. Check your connection, then try again.', { errorKind: 'check', error: 'ENOTFOUND' }],
      ['The update could not be downloaded. Try again.', { errorKind: 'download', error: 'ETIMEDOUT' }],
      ['The download was damaged, so it was not installed. Download it again.', { errorKind: 'verify', error: 'sha' }],
      ['The update could not be installed. Try again.', { errorKind: 'install', error: 'Cancelled' }],
      ['The disk is full. Free some space, then try again.', { errorKind: 'download', error: 'ENOSPC: no space left' }],
      ['GitHub does not answer. Check your connection, then try again.', { error: '<html>502 Bad gateway' }],
      ['The update was not finished. Try again.', { error: 'The disk is full' }],
    ] as const
  ).map(
    ([headline, more]) =>
      ['Retry', headline, ['More information', 'Retry', 'Download it yourself', 'Dismiss'], { ...failed, ...more }] as [
        string,
        string,
        string[],
        UpdateState,
      ],
  ),
  [
    'Retry',
    'Version 1.5.0 was downloaded, but not installed. Try again.',
    ['Retry', 'Download it yourself', 'Dismiss'],
    { ...failed, errorKind: 'not-applied' },
  ],
  [
    'Update',
    'Version 1.5.0 did not start, so you are back on the one before.',
    ['Check now', 'Download it yourself', 'Dismiss'],
    { ...failed, errorKind: 'taken-back' },
  ],
  [
    null,
    'Your package manager updates this copy.',
    [],
    { ...idle, status: 'unsupported', unsupportedReason: 'package-manager' },
  ],
];

test('every state of an update reads as what it is, in the corner and in the settings', async () => {
  answerRequests({});
  const { tell } = await show(idle);
  // All rows run through one mounted page, so nothing of one state may stick to the next. A
  // version put off hides the corner only for itself: with 1.4.9 dismissed, 1.5.0 still shows. The
  // plain words 'The disk is full' do not count as a full disk, while ENOSPC does.
  for (const [corner, headline, buttons, state] of states) {
    tell(state);
    // Polled as one value, so heading, buttons and corner must be right at the same moment. A
    // missing pill reads as undefined, hence the swap for null.
    await expect
      .poll(() => [card.getByRole('heading').nth(1).query()?.textContent, namesIn(card), pill.query()?.textContent])
      .toEqual([headline, buttons, corner ?? undefined]);
    // The corner has room for one word or figure, so the full headline is its accessible name.
    if (corner) expect(pill.element()).toHaveAccessibleName(headline);
  }
});

test('the figures in the corner stand still between two percents, and a new state shows at once', async () => {
  answerRequests({});
  const { tell } = await show(offered);
  // 10.6 rounds to 11% in the settings, but the corner stays at 10% and moves only at 11.6, to
  // 12%.
  for (const [progress, shown] of [
    [10.4, '10%'],
    [10.6, '10%'],
    [11.6, '12%'],
  ] as const) {
    tell({ ...offered, status: 'downloading', progress });
    // Waiting for the settings first proves that the state has arrived. Only then does a plain
    // look at the corner tell whether it stood still.
    await expect.element(settings.getByText(`Downloading update: ${Math.round(progress)}%`)).toBeVisible();
    expect(pill.element()).toHaveTextContent(shown);
  }
  tell(ready);
  await expect.element(pill).toHaveTextContent('Restart');
});

test('the panel in the corner puts a version off, and sees another try through', async () => {
  answerRequests({});
  const check = vi.fn(async () => offered);
  const [later, dismiss, download] = [vi.fn(async () => idle), vi.fn(async () => idle), vi.fn(async () => offered)];
  const { tell } = await show(offered, { check, later, dismiss, download });
  await pill.click();
  await expect.element(panel.getByText('Faster')).toBeVisible();
  await panel.getByRole('button', { name: 'Later' }).click();
  await expect.element(panel).not.toBeInTheDocument();
  // Putting a version off from the panel is a call of its own and not a dismissal.
  expect([later, dismiss].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);

  tell({ ...failed, error: 'The disk is full' });
  await pill.click();
  await panel.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => download.mock.calls.length).toBe(1);
  // The open panel has to follow the new try through its states, even though a closed corner shows
  // nothing while checking.
  tell({ ...offered, status: 'checking' });
  await expect.element(panel.getByText('Checking for updates…')).toBeVisible();
  tell(idle);
  await expect.element(panel).not.toBeInTheDocument();
  tell(failed);
  await expect.element(pill).toBeVisible();
  // The pill returns with the next failure, but the panel stays shut until somebody opens it.
  expect(panel.query()).toBeNull();
});

type Host = Awaited<ReturnType<typeof show>>;
const nothing = { status: 404 };
/**
 * Only the queued job counts as work. Together with one film in the batch queue that makes '2
 * tasks'.
 */
const installs = { body: { jobs: [{ state: 'queued' }, { state: 'failed' }] } };
const stage = (host: Host, name: string) => host.push('backend:status', { stage: name, port: 3900, logTail: [] });

/** What the backend tells of its downloads and of films in a queue, and what else goes on. */
test.each<[string, string | null, installs: Answer, batches: Answer, begin?: (host: Host) => void]>([
  ['nothing runs', null, { body: { jobs: [] } }, { body: [] }],
  ['the backend has no such work', null, nothing, { status: 405 }],
  ['a model is on its way and films are dubbed', '2 tasks are', installs, { body: [{}] }],
  ['a take is made', '1 task is', nothing, nothing, () => onTestFinished(beginAppActivity('synthesis'))],
  ['a dub may still run', '1 task is', nothing, nothing, () => dubSession.setState({ recovery: 'generating' })],
  [
    'somebody is on the phone',
    '1 task is',
    nothing,
    nothing,
    () => void answerRequests({ 'GET /calls': { body: { calls: [callRecord(), callRecord({ ended_at: 1 })] } } }),
  ],
  [
    'the backend is being installed',
    '1 task is',
    nothing,
    nothing,
    (host) => {
      stage(host, 'installing');
      // Reports the backend as ready again, so that the installing stage does not reach the next
      // row.
      onTestFinished(() => stage(host, 'ready'));
    },
  ],
  ['the backend can’t tell', 'Work that is still running will be', { status: 500 }, { body: [] }],
])('a restart into the update while %s', async (_, question, downloads, batches, begin) => {
  // The answers decide what is counted: 404 and 405 mean that the backend has no such work, while
  // 500 leaves it unknown, and then the question is asked without a number.
  answerRequests({ 'GET /models/install/status': downloads, 'GET /batch/jobs': batches });
  const host = await show(ready);
  const { install } = host.bridge.updates;
  // Runs after the page is mounted, so the count must notice work that starts later. Of the two
  // calls in the phone row the one with an end is not counted.
  begin?.(host);
  const restart = card.getByRole('button', { name: 'Restart to update' });
  await restart.click();
  // Rows without a question expect the first click to install straight away.
  if (question) {
    const asked = page.getByRole('dialog', { name: 'Restart to update?' });
    await expect.element(asked).toHaveTextContent(question);
    await asked.getByRole('button', { name: 'Later' }).click();
    await expect.element(asked).not.toBeInTheDocument();
    expect(install).not.toHaveBeenCalled();
    // The same question guards the restart from the corner, and only 'Restart anyway' goes on.
    await pill.click();
    await panel.getByRole('button', { name: 'Restart' }).click();
    await asked.getByRole('button', { name: 'Restart anyway' }).click();
  }
  await expect.poll(() => vi.mocked(install).mock.calls.length).toBe(1);
});

test('the question about a restart follows the work that it is about', async () => {
  answerRequests({ 'GET /models/install/status': nothing, 'GET /batch/jobs': nothing });
  await show(ready);
  // Gives back the function that ends the activity.
  const end = beginAppActivity('synthesis');
  await card.getByRole('button', { name: 'Restart to update' }).click();
  const asked = page.getByRole('dialog', { name: 'Restart to update?' });
  await expect.element(asked).toHaveTextContent('1 task is');
  end();
  // The dialog stays open when the work ends and changes its words, so nobody answers a question
  // that is out of date.
  await expect.element(asked).toHaveTextContent('Nothing will be stopped');
  await asked.getByRole('button', { name: 'Later' }).click();
});

test('whoever works with the keyboard keeps a place to go on from', async () => {
  answerRequests({});
  const settled: UpdateState = { ...idle, autoDownload: true };
  const { tell } = await show(settled, {
    async check() {
      tell({ ...settled, status: 'checking' });
      // The pause keeps the checking state on the page for a while. It has no 'Check now' button,
      // so the focused button really goes away.
      await new Promise((resolve) => setTimeout(resolve, 100));
      tell(settled);
      return settled;
    },
    async setAutoDownload(autoDownload) {
      // The switch must keep the focus while the host takes its time.
      await new Promise((resolve) => setTimeout(resolve, 100));
      tell({ ...settled, autoDownload });
      return settled;
    },
  });
  const choice = card.getByRole('switch');
  await expect.element(choice).toBeChecked();
  (choice.element() as HTMLElement).focus();
  await userEvent.keyboard(' ');
  await expect.element(choice).not.toBeChecked();
  await expect.element(choice).toHaveFocus();
  (card.getByRole('button', { name: 'Check now' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  // The button left the page during the check, so the heading with the outcome takes the focus.
  await expect.element(card.getByRole('heading', { name: 'Ondrelle is up to date (v1.4.0)' })).toHaveFocus();
});

test('another channel is asked for what it has, unless the host keeps the old one', async () => {
  answerRequests({});
  const taking: UpdateState = { ...idle, channel: 'stable' };
  const check = vi.fn(async () => idle);
  // Answers with the old channel, as a host does that will not change it. The choice must then
  // stay on Stable and no check may follow.
  const setChannel = vi.fn(async (): Promise<UpdateState> => taking);
  const { tell } = await show(taking, { check, setChannel });
  const beta = card.getByRole('radio', { name: 'Beta' });
  await beta.click();
  await expect.poll(() => setChannel.mock.calls).toEqual([['beta']]);
  await expect.element(card.getByRole('radio', { name: 'Stable' })).toBeChecked();
  expect(check).not.toHaveBeenCalled();

  // Now the host takes the channel, both in the pushed state and in its answer.
  setChannel.mockImplementation(async () => {
    tell({ ...idle, channel: 'beta' });
    return { ...idle, channel: 'beta' };
  });
  (card.getByRole('radio', { name: 'Stable' }).element() as HTMLElement).focus();
  // In a group of radio buttons the arrow key moves the focus and chooses at once.
  await userEvent.keyboard('{ArrowRight}');
  // Exactly one check follows the change, although the new channel is reported twice.
  await expect.poll(() => check.mock.calls.length).toBe(1);
  await expect.element(beta).toBeChecked();
  await expect.element(beta).toHaveFocus();
  tell({ ...ready, channel: 'beta' });
  // With an update downloaded and waiting for the restart, the channel can no longer be changed.
  await expect.element(beta).toBeDisabled();
});
