/*
 * Shows a small list of takes with the real dock and toaster and checks it against a backend
 * answered by the test. Clicks go through the mutation hooks to `answerRequests`, and the list
 * shows what later reads of the history bring. All tests share the one `queryClient`, so those
 * that need an unread list empty it first. One test needs no page and checks which drafts go when
 * takes are deleted.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NowPlayingDock } from '#page/components/media/now-playing-dock.tsx';
import { PlayInDockButton } from '#page/components/media/play-in-dock-button.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { partsOfDraft, writeDraft } from '#page/lib/storage/local-store.ts';
import { clearHistory, deleteHistoryItem, useHistory } from '#page/lib/takes/history.ts';
import { useDeleteHistoryItem, useToggleStarred } from '#page/speech/takes/history-changes.ts';
import { takePlaybackKind } from '#page/lib/takes/now-playing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { toneUrl } from '#tests/support/page/tone.ts';
import { take } from '#tests/support/page/voices.ts';

// Puts back the globals that were replaced through `vi.stubGlobal`, so that no test meets the
// stubs of the one before.
afterEach(() => vi.unstubAllGlobals());

/**
 * The star is part of the button's name, so a test can tell by the name alone whether a take is
 * starred.
 */
function Takes({ src = '' }) {
  const { data = [] } = useHistory();
  const star = useToggleStarred();
  const remove = useDeleteHistoryItem();
  return data.map(({ id, text, starred, mode }) => (
    <div key={id}>
      <button onClick={() => star.mutate({ id, starred: !starred })}>{starred ? `★ ${text}` : text}</button>
      <button onClick={() => remove.mutate({ id })}>Remove {text}</button>
      <PlayInDockButton src={src} source={`take-${id}`} title={text} kind={takePlaybackKind(mode)} />
    </div>
  ));
}

const show = (src?: string) =>
  render(
    <QueryClientProvider client={queryClient}>
      <Takes src={src} />
      <NowPlayingDock />
      <Toaster />
    </QueryClientProvider>,
  );

test('lists follow what the backend has stored, and a failed change says so', async () => {
  // The slash in the id shows that it is encoded in the path, as 'a%2Fb', and not taken for
  // another level. The name hides the imported `take` within this test.
  const take = { id: 'a/b', text: 'Hello', starred: false };
  answerRequests({
    'GET /history': () => ({ body: [take] }),
    'PUT /history/a%2Fb/starred': async (request) => {
      // Changes the stored take itself, so that the next GET gives the starred one as well.
      Object.assign(take, await request.json());
      return { body: take };
    },
    'DELETE /history/a%2Fb': { status: 409, body: { detail: 'In use' } },
  });
  await show();
  await page.getByRole('button', { name: 'Hello', exact: true }).click();
  await expect.element(page.getByRole('button', { name: '★ Hello' })).toBeVisible();
  await page.getByRole('button', { name: 'Remove Hello' }).click();
  await expect.element(page.getByText('The take could not be deleted: In use').first()).toBeVisible();
  // The refused deletion must leave the row where it is, with its star.
  await expect.element(page.getByRole('button', { name: '★ Hello' })).toBeVisible();
});

test('what was entered to make a voice of a take goes with it, and nothing else does', async () => {
  // A voice in the making has two drafts, its form and its portrait, both under the same subject.
  // For a take the subject is its `audio_path`.
  const form = (subject: string) => [`new-voice/${subject}`, `new-voice-portrait/${subject}`] as const;
  const entered = () => [...partsOfDraft('new-voice'), ...partsOfDraft('new-voice-portrait')].toSorted();
  for (const key of ['a.wav', 'b.wav', 'clip'].flatMap(form)) writeDraft(key, { texts: {} });
  answerRequests({
    'DELETE /history/a': { body: {} },
    'DELETE /history/c': { body: {} },
    'DELETE /history': { body: {} },
  });
  await deleteHistoryItem(take('a', { audio_path: 'a.wav' }));
  // A take without audio has no subject to look for. It must not be read as matching every draft,
  // so 'b.wav' and 'clip' have to be there still.
  await deleteHistoryItem(take('c', { audio_path: null }));
  expect(entered()).toEqual(['b.wav', 'clip'].flatMap(form).toSorted());
  await clearHistory([take('b', { audio_path: 'b.wav' })]);
  // Clearing takes the drafts of the takes it is given. 'clip' belongs to none of them and stays.
  expect(entered()).toEqual(form('clip').toSorted());
});

test('a take that is made while the list is first read is in it', async () => {
  // With a list in the cache this would not be a first read.
  queryClient.clear();
  const takes: object[] = [];
  const reading = Promise.withResolvers<void>();
  const made = answerRequests({
    'GET /history': async () => {
      // Copied before the wait, so the first answer stays empty although the take is added
      // meanwhile. Only a further read can bring it.
      const body = [...takes];
      if (made.length === 1) await reading.promise;
      return { body };
    },
  });
  await show();
  await expect.poll(() => made.length).toBe(1);
  takes.push({ id: 'new', text: 'Just made' });
  // Comes while the first request is still held back, which is the moment at which a change could
  // go unnoticed. The request is let go only afterwards.
  void queryClient.invalidateQueries({ queryKey: queryKeys.history });
  reading.resolve();
  await expect.element(page.getByRole('button', { name: 'Just made', exact: true })).toBeVisible();
});

test('a take plays on in the dock, is stopped from its row and starts again from the beginning', async () => {
  await queryClient.resetQueries();
  answerRequests({ 'GET /history': { body: [{ id: 'a', text: 'Hello', mode: 'design' }] } });
  await show(toneUrl({ seconds: 20 }));
  // The locator is looked up anew at each use. The list stands before the dock on the page, so the
  // first match is the button in the row.
  const row = page.getByRole('button', { name: 'Play', exact: true }).first();
  await row.click();
  const dock = page.getByRole('region', { name: 'Now playing' });
  // Asks for the element each time, because starting again may put a new one in its place.
  const sound = () => dock.element().querySelector('audio')!;
  await expect.poll(sound, { timeout: 10_000 }).toBeTruthy();
  await expect.poll(() => sound().currentTime).toBeGreaterThan(0);
  await expect.element(dock).toHaveTextContent('Hello');

  await page.getByRole('button', { name: 'Pause', exact: true }).first().click();
  await expect.poll(() => sound().paused).toBe(true);
  const first = sound();
  // Far into the 20 seconds of the tone, so that going on from here can't be mistaken for a new
  // start.
  first.currentTime = 15;
  await row.click();
  // While the old element is still there the value is false, which fails the comparison and lets
  // the poll go on. It passes once a new element has begun to play, and below 10 seconds means it
  // didn't take over the 15.
  await expect.poll(() => sound() !== first && sound().currentTime).toBeGreaterThan(0);
  expect(sound().currentTime).toBeLessThan(10);

  await dock.getByRole('button', { name: 'Close' }).click();
  await expect.element(dock).not.toBeInTheDocument();
});
