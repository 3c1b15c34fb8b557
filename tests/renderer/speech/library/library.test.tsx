/*
 * Shows the voices sidebar in a small routed studio and works it by mouse and keyboard. The
 * server's lists are arrays inside each test: the handlers for deleting and starring change them,
 * and the next read returns the result. `show` opens one tab and decides which pages exist, which
 * in turn affects what is listed. Clone settings, dock and latest output are shared stores, so the
 * tests also check that these follow what happens in the list.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { Announcer } from '#page/components/announcer.tsx';
import type { GenerateResult } from '#page/speech/generation/generate-clone.ts';
import { outputStore } from '#page/speech/generation/latest-output.ts';
import { VoicesSidebar } from '#page/speech/library/voices-sidebar.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { cloneSettingsStore, setCloneSetting } from '#page/lib/clone-settings.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { playInDock, takeSource, useNowPlaying } from '#page/lib/takes/now-playing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { take, voice } from '#tests/support/page/voices.ts';

// The cache is shared by the tests, so without this a list from the test before could appear
// first.
beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

function show(tab: 'voices' | 'takes', more: Record<string, () => string> = {}) {
  setWorkspace({ libraryTab: tab });
  // The fixed height gives the list something to scroll in. The tests that count drawn rows and
  // look for rows in view depend on it.
  return showStudio({
    pages: {
      '/': () => (
        <div style={{ width: 280, height: 600 }}>
          <VoicesSidebar />
        </div>
      ),
      '/clone': () => 'Cloning',
      ...more,
    },
    // The announcer sits beside the outlet, not in a page, so a message outlives the move to
    // another page.
    frame: () => (
      <>
        <Outlet />
        <Announcer />
      </>
    ),
  });
}
/**
 * Without `exact`, a name would also match longer labels that contain it, and short names such as
 * `a` would match nearly everything.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Limited to the open tab panel, so list items elsewhere on the page are not counted as rows.
 */
const rows = () => page.getByRole('tabpanel').getByRole('listitem');
const confirm = () => page.getByRole('dialog').getByRole('button', { name: tr('common.delete') });

test('voices are found by all that describes them, chosen, and deleted only after a question', async () => {
  const voices = [
    voice('Ada', { ref_text: 'The HARBOUR was quiet', instruct: 'low pitch' }),
    ...['Ben', 'Cleo', 'Dan', 'Eve'].map((name) => voice(name)),
  ];
  // `Ada` is first in the array, so `shift` removes exactly that voice. The list is given as a
  // function, so the next read sees four voices.
  const requests = answerRequests({
    'GET /profiles': () => ({ body: voices }),
    'DELETE /profiles/Ada': () => ({ body: voices.shift() ?? null }),
  });
  await show('voices');
  await expect.poll(() => rows().elements()).toHaveLength(5);
  // The word stands only in Ada's transcript, in capitals. Finding it takes a search that trims
  // the query, ignores case and looks beyond the name.
  await page.getByRole('searchbox').fill(' harbour ');
  await expect.poll(() => rows().elements()).toHaveLength(1);

  await button('Ada').click();
  await expect.element(page.getByText('Cloning')).toBeVisible();
  // Choosing a voice also copies its transcript and style into the settings, beside its id.
  expect(cloneSettingsStore.getState()).toMatchObject({
    selectedProfileId: 'Ada',
    refText: 'The HARBOUR was quiet',
    instruct: 'low pitch',
  });
  // The choice led to the clone page, so the list has to be opened again before the voice can be
  // deleted.
  history.back();

  await expect.element(button('Ada')).toHaveAttribute('aria-pressed', 'true');
  await button(tr('clone.delete_profile')).first().click();
  // The log holds method and path of each request, so it shows that the first click has only
  // opened the question.
  expect(requests).not.toContain('DELETE /profiles/Ada');
  await confirm().click();
  await expect.element(button('Ada')).not.toBeInTheDocument();
  // The deleted voice was the chosen one. Its id must leave the settings, or they would point to a
  // voice that no longer exists.
  expect(cloneSettingsStore.getState().selectedProfileId).toBeNull();
});

test('designed voices and takes are listed as soon as they have a workspace', async () => {
  // Both takes share this time and the first words of their text, so a shortened title alone could
  // not tell them apart.
  const made = { created_at: '2026-03-10T11:58:30' };
  answerRequests({
    'GET /profiles': {
      body: ['A', 'B', 'C', 'D', 'E'].map((name) => voice(name, { kind: name === 'A' ? 'design' : 'clone' })),
    },
    'GET /history': {
      body: [
        take('a', { mode: 'design' }),
        take('b', { text: 'Welcome back to the table, with bread', ...made }),
        take('c', { text: 'Welcome back to the table, with jam', ...made }),
      ],
    },
  });
  const { unmount } = await show('voices');
  // Five voices are sent but four are listed: `A` is designed, and this studio has no design page
  // to open it in.
  await expect.poll(() => rows().elements()).toHaveLength(4);
  await unmount();

  // The same data with a design page brings the fifth voice into the list.
  await show('voices', { '/design': () => 'Designing' });
  await expect.poll(() => rows().elements()).toHaveLength(5);
  await button(tr('designWorkspace.title')).click();
  await expect.poll(() => rows().elements()).toHaveLength(1);
  await page.getByRole('tab', { name: tr('clone.recentsTab') }).click();
  await expect.poll(() => rows().elements()).toHaveLength(3);
  // Those that look alike can be told apart, and so can their tools.
  expect(
    rows()
      .elements()
      .map((row) => row.querySelector('button')!.textContent),
  ).toEqual(['a', expect.stringMatching(/bread.*Mar 10/), expect.stringMatching(/jam.*Mar 10/)]);
  // The tools of a row form a group named like the row, so a screen reader can tell which of the
  // two similar takes they belong to.
  await expect.element(page.getByRole('group', { name: /jam.*Mar 10/ })).toBeInTheDocument();
  // This take was made in design mode, so it opens the design page rather than the clone page.
  await button('a').click();
  await expect.element(page.getByText('Designing')).toBeVisible();
});

test('a list whose file was damaged says so', async () => {
  // The list itself is a valid, empty one. Only the header tells that it is empty because of
  // damage, so the sidebar has to read it.
  answerRequests({ 'GET /history': { body: [], headers: { 'x-ondrelle-set-aside': '1' } } });
  await show('takes');
  await expect.element(page.getByText(tr('backend.list_damaged'))).toBeVisible();
});

test('of hundreds of voices only those in view are drawn, the last one too', async () => {
  const voices = Array.from({ length: 400 }, (_, at) => voice(`Voice ${at}`));
  answerRequests({ 'GET /profiles': { body: voices } });
  await show('voices');
  await expect.element(button('Voice 0')).toBeVisible();
  // With 400 voices in 600 pixels of height, drawing them all would make this fail.
  expect(rows().elements().length).toBeLessThan(40);
  // The `ul` is as tall as the whole list, including rows that are not drawn. Its height is thus
  // more than the scroller can move, and the browser stops at the end.
  const list = rows().first().element().closest('ul')!;
  list.parentElement!.parentElement!.scrollTop = list.offsetHeight;
  await expect.element(button('Voice 399')).toBeVisible();
  // Rows that leave the view are removed from the document, not just hidden.
  await expect.element(button('Voice 0')).not.toBeInTheDocument();
});

test('the list shows the chosen voice when it opens, and when it was chosen elsewhere', async () => {
  const voices = Array.from({ length: 200 }, (_, at) => voice(`Voice ${at}`));
  answerRequests({ 'GET /profiles': { body: voices } });
  // Row 150 lies far below the first view and would not even be drawn, so the list must scroll to
  // it while opening.
  setCloneSetting('selectedProfileId', 'Voice 150');
  await show('voices');
  await expect.element(button('Voice 150')).toBeInViewport();
  // Set through the store, not by a click in the list, so the open list has to follow the change
  // by itself.
  setCloneSetting('selectedProfileId', 'Voice 5');
  await expect.element(button('Voice 5')).toBeInViewport();
});

test('a tap at the end of a row opens the take, and finds its tools only once they show', async () => {
  answerRequests({ 'GET /history': () => ({ body: [take('Hello')] }) });
  await show('takes');
  const remove = await button(tr('clone.history_delete')).findElement();
  const { x, y, width, height } = remove.getBoundingClientRect();
  // Asks the browser which button a tap at the centre of the delete button would hit. It is a
  // function because the answer changes with hovering.
  const touched = () => document.elementFromPoint(x + width / 2, y + height / 2)?.closest('button');
  // Wherever the test before has left the pointer.
  await userEvent.hover(page.getByRole('tablist'));
  // The delete button has its place already but does not take the tap yet, so a touch there opens
  // the take.
  expect(touched()).toBe(button('Hello').element());
  await userEvent.hover(button('Hello'));
  expect(touched()).toBe(remove);
});

test('a double click deletes one take, and that one leaves the dock and the output panel', async () => {
  let takes = ['Hello', 'Bye', 'Again'].map((id) => take(id, { audio_path: `${id}.wav` }));
  const requests = answerRequests({
    'GET /history': () => ({ body: takes }),
    'GET /audio/Hello.wav': { body: new Blob() },
    'DELETE /history/Hello': () => {
      takes = takes.filter(({ id }) => id !== 'Hello');
      return { status: 204 };
    },
  });
  // The take is put in the dock and in the output panel beforehand, so that its removal from both
  // can be seen.
  playInDock({ src: '', source: takeSource('Hello'), title: 'Hello', kind: 'clone' });
  outputStore.setState({ result: { blob: new Blob(), id: 'Hello' } as GenerateResult });
  await show('takes');
  const remove = button(tr('clone.history_delete')).first();
  await remove.click();
  await expect.poll(() => rows().elements()).toHaveLength(2);
  // The locator is resolved anew, so this is the button of the next take, which has moved up into
  // the first place. `detail: 2` marks the click as the second of a double click, which must not
  // delete that take as well.
  remove.element().dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }));
  expect(outputStore.getState().result).toBeNull();
  const { result } = await renderHook(useNowPlaying);
  expect(result.current).toBeNull();
  // A second DELETE would mean that the double click had cost two takes.
  expect(requests.filter((request) => request.startsWith('DELETE'))).toHaveLength(1);
});

test('the last take goes with a word for those who can’t see it, and the keyboard goes on above the list', async () => {
  let takes = [take('Hello')];
  answerRequests({
    'GET /history': () => ({ body: takes }),
    'DELETE /history/Hello': () => {
      takes = [];
      return { status: 204 };
    },
  });
  await show('takes');
  await expect.element(button(tr('clone.history_delete'))).toBeInTheDocument();
  (await button(tr('clone.history_delete')).findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText(tr('clone.history_deleted', { title: 'Hello' }))).toBeInTheDocument();
  // No row is left to take the focus, so it moves to a button above the list instead of getting
  // lost with the deleted one.
  await expect.element(button(tr('clone.history_all'))).toHaveFocus();
});

test('takes are starred, used again, deleted at once, and all deleted after a question', async () => {
  let takes = [
    take('Hello', { starred: false, language: 'German', profile_id: 'Ada' }),
    take('Bye', { starred: true }),
    take('A song in another voice', { mode: 'convert' }),
  ];
  answerRequests({
    'GET /history': () => ({ body: takes }),
    'PUT /history/Hello/starred': async (request) => {
      Object.assign(takes[0]!, await request.json());
      return { body: {} };
    },
    'DELETE /history/Bye': () => {
      takes = takes.filter(({ id }) => id !== 'Bye');
      return { status: 204 };
    },
    'DELETE /history': () => {
      takes = [];
      return { status: 204 };
    },
  });
  await show('takes');
  // Three takes are sent, but the converted one is not listed here.
  await expect.poll(() => rows().elements()).toHaveLength(2);
  await button(tr('clone.history_star')).click();
  await button(tr('clone.history_starred')).click();
  // Both remain among the starred ones: `Bye` had its star from the start and `Hello` has just
  // been given one.
  await expect.poll(() => rows().elements()).toHaveLength(2);
  (await button(tr('clone.history_delete')).last().findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Bye', { exact: true })).not.toBeInTheDocument();
  // After a deletion by keyboard the focus goes to the row that is left, so the user can carry on
  // from there.
  await expect.element(button('Hello')).toHaveFocus();

  // Changed first, so that the text `Hello` afterwards can only come from using the take again.
  setCloneSetting('text', 'something else');
  await button(tr('clone.history_reuse')).click();
  await expect.element(page.getByText('Cloning')).toBeVisible();
  await expect.element(page.getByText(/^The script is now “Hello”/)).toBeInTheDocument();
  // Language and voice come back with the text, since a take is used again as a whole.
  expect(cloneSettingsStore.getState()).toMatchObject({ text: 'Hello', language: 'German', selectedProfileId: 'Ada' });
  history.back();

  await button(tr('clone.history_clear')).click();
  await confirm().click();
  await expect.element(page.getByText(tr('clone.history_empty'))).toBeVisible();
  // With nothing left to delete, the button for deleting all takes goes too.
  await expect.element(button(tr('clone.history_clear'))).not.toBeInTheDocument();
});
