/*
 * Drives the projects page in a real browser against faked HTTP answers. A test lists its answers
 * first, then shows the studio, then acts through buttons found by role and translated label.
 * Answers given as functions run at request time and read local variables, so a test changes what
 * the backend holds by assigning to them. The query cache, the project library and the dub and
 * longform sessions outlive a single test, so hooks or a test's last lines put them back.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ProjectsPage } from '#page/features/projects/projects-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { activeAppWorkCount } from '#page/lib/backend/activities.ts';
import { patch } from '#page/lib/dubbing/dub-session.ts';
import { editLongform, longformSession } from '#page/lib/longform/longform-session.ts';
import { noteImportedSound } from '#page/lib/longform/imported-sounds.ts';
import { projectLibrary } from '#page/lib/longform/project-library.ts';
import { blankLongformDraft } from '#page/lib/longform/draft.ts';
import { readStoredList } from '#page/lib/storage/stored-text.ts';
import { dubLine, openDub, shownLines, typeLine } from '#tests/support/page/dubbing.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

// The client is shared by the whole module, so a list cached by one test would otherwise show up
// in the next.
beforeEach(() => queryClient.clear());
// Projects saved through the library, such as "Tale" or "Harbour", would otherwise stand in the
// lists of later tests.
afterEach(async () => {
  vi.unstubAllGlobals();
  await projectLibrary.clear();
});

/**
 * A string has to match the whole name: "Film a" must not also find the row's other buttons, whose
 * labels end in the same name. A pattern brings its own limits.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' });
/**
 * The times fall 9, 8, 7, so a, b, c is also the order from newest to oldest.
 */
const films = ['a', 'b', 'c'].map((id, at) => ({ id, name: `Film ${id}`, updated_at: 9 - at }));
/**
 * Spread first into the answers of each test, so a later key such as 'GET /profiles' takes the
 * place of the empty one here.
 */
const lists: Record<string, Answer> = {
  'GET /profiles': { body: [] },
  'GET /history': { body: [] },
  'GET /export/history': { body: [] },
  'GET /longform/jobs': { body: { jobs: [] } },
  'GET /batch/jobs': { body: [] },
};
const Other = () => <p>elsewhere</p>;
/**
 * Gives the page a main landmark, which one test searches in, and the named container and full
 * height for its layout.
 */
const Frame = () => (
  <main className="@container/workspace flex h-dvh flex-col">
    <Outlet />
  </main>
);
/**
 * Only the projects page is real. For the others it matters just that the route exists and the
 * path changes.
 */
const pages = { '/projects': ProjectsPage, '/dub': Other, '/stories': Other, '/clone': Other };
const show = () => showStudio({ pages, frame: Frame });

test('of several deletions one fails: it alone stays asked about, and is tried again', async () => {
  // What the backend still has. The list answer filters by it on each request, so a list read
  // again shows what was deleted.
  const left = new Set(['a', 'b', 'c']);
  let stuck = true;
  // Builds the answer for one id. While stuck, b returns before the delete, so it stays in the set
  // and in the list.
  const remove = (id: string) => () => {
    if (id === 'b' && stuck) return { status: 500, body: { detail: 'In use' } };
    left.delete(id);
    return { body: {} };
  };
  // Keeps the requests in the order they were made, as lines of method and path.
  const made = answerRequests({
    ...lists,
    'GET /projects': () => ({ body: films.filter(({ id }) => left.has(id)) }),
    ...Object.fromEntries(films.map(({ id }) => [`DELETE /projects/${id}`, remove(id)])),
  });
  await show();
  await expect.element(button('Film a')).toBeVisible();
  await button(tr('projects.select_visible')).click();
  await button(tr('projects.delete_selected', { count: 3 })).click();
  await button(tr('common.delete')).click();
  const dialog = page.getByRole('dialog');
  // By now a and c are deleted and b was refused, so the dialog may name b and its reason but no
  // longer Film a.
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Film b: In use');
  await expect.element(dialog).not.toHaveTextContent('Film a');
  // Must change before the retry: b is then removed, the set is empty, and the page shows its
  // empty text.
  stuck = false;
  await button(tr('common.retry')).click();
  await expect.element(page.getByText(tr('projects.empty'))).toBeVisible();
  // The c after the first b shows that a failure doesn't stop the rest, and the single b at the
  // end that the retry leaves out what is already gone.
  expect(made.filter((line) => line.startsWith('DELETE'))).toEqual(
    ['a', 'b', 'c', 'b'].map((id) => `DELETE /projects/${id}`),
  );
});

test('a project opens after a question, and not while something works; its name can be changed', async () => {
  openDub([dubLine('1', 'unsaved')]);
  // This project comes from the library and not from the HTTP list. Its name differs from the
  // draft's title, so renaming the one can be told from changing the other.
  const story = await projectLibrary.save('Tale', 'stories', { ...blankLongformDraft(), title: 'Saved tale' });
  answerRequests({
    ...lists,
    'GET /projects': { body: films },
    'GET /projects/a': { body: { ...films[0], state: { dubSegments: [dubLine('x', 'saved')] } } },
  });
  const { router } = await show();
  await button('Film a').click();
  // The click has only raised the question; the open dub is untouched until it is confirmed.
  expect(shownLines()[0]!.text).toBe('unsaved');
  // Work begins while the question is already open, so the confirm button has to follow the live
  // phase and not the one at the click.
  patch({ phase: 'generating' });
  await expect.element(button(tr('common.confirm'))).toBeDisabled();
  patch({ phase: 'editing' });
  await button(tr('common.confirm')).click();
  // Polled, since the project's state has to be fetched before it replaces the open lines.
  await expect.poll(() => shownLines()[0]!.text).toBe('saved');
  expect(router.state.location.pathname).toBe('/dub');

  await router.navigate({ to: '/projects' });
  await button(`${tr('sidebar.rename')} Tale`).click();
  // Control+A selects the old name so that typing replaces it; Enter finishes the renaming.
  await userEvent.keyboard('{Control>}a{/Control}Legend{Enter}');
  // Nothing stands there that it could take the place of.
  await button('Legend').click();
  // The id is still that of the first saving, so the new name belongs to the same project, and the
  // title inside the draft is unchanged.
  await expect.poll(() => longformSession.getState().drafts.stories.projectId).toBe(story.id);
  expect(longformSession.getState().drafts.stories.title).toBe('Saved tale');

  await router.navigate({ to: '/projects' });
  await button(`${tr('common.delete')} Legend`).click();
  await button(tr('common.delete')).click();
  // What was open stays, and has no project any more.
  await expect.poll(() => longformSession.getState().drafts.stories.projectId).toBeNull();
  expect(longformSession.getState().drafts.stories.title).toBe('Saved tale');
  // The longform session is shared, so the draft is emptied for the tests after this one.
  editLongform('stories', blankLongformDraft());
});

test('the open dub stands above all as not saved, and is saved there; a project is packed from its row', async () => {
  openDub([dubLine('1', 'unsaved')], { filename: 'Harbour.mp4' });
  // Empty until the POST fills it; the list answer reads it anew, so the project appears once the
  // list is fetched again.
  let saved: object[] = [];
  const made = answerRequests({
    ...lists,
    'GET /projects': () => ({ body: saved }),
    'POST /projects': () => {
      saved = [{ id: 'h', name: 'Harbour.mp4', updated_at: 1 }];
      return { body: saved[0]! };
    },
    'PUT /projects/h': () => ({ body: saved[0]! }),
    'POST /project-bundles/export': { status: 507, body: { detail: 'No room left' } },
  });
  await show();
  await expect.element(page.getByText(tr('projects.not_saved'))).toBeVisible();
  await expect.element(page.getByRole('link', { name: 'Harbour.mp4' })).toBeVisible();
  // Without a saved project there is nothing to delete. elements() looks once without waiting, so
  // this comes after the row is known to be visible.
  expect(button(`${tr('common.delete')} Harbour.mp4`).elements()).toHaveLength(0);
  await button(`${tr('common.save')} Harbour.mp4`).click();
  await expect.element(button('Harbour.mp4')).toBeVisible();
  expect(page.getByText(tr('projects.not_saved')).elements()).toHaveLength(0);

  // The edit makes the open dub differ from its project, which is why packing offers to save
  // first.
  typeLine('1', 'corrected');
  await expect.element(page.getByText(tr('sidebar.changed_since_saved'))).toBeVisible();
  await button(`${tr('mobile.handoff.export')} Harbour.mp4`).click();
  await button(tr('projectActions.save_first')).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('No room left');
  // slice(1) drops the POST of the first saving. What remains shows that the changes are written
  // before the bundle is asked for.
  expect(made.filter((line) => !line.startsWith('GET')).slice(1)).toEqual([
    'PUT /projects/h',
    'POST /project-bundles/export',
  ]);
  openDub([]);
});

test('while one project is packed others open, none is packed, and a list that is read again keeps it in view', async () => {
  openDub([dubLine('1', 'unsaved')]);
  // Holds the packing answer back until the test resolves it, so everything in between happens
  // while packing is under way.
  const packed = Promise.withResolvers<Answer>();
  // While true the voices can't be read, which brings up the Retry button used below.
  let gone = true;
  answerRequests({
    ...lists,
    'GET /projects': { body: films },
    'GET /projects/b': { body: { ...films[1], state: { dubSegments: [dubLine('x', 'saved')] } } },
    'GET /profiles': () => (gone ? { status: 500, body: { detail: 'No list' } } : { body: [] }),
    'POST /project-bundles/export': () => packed.promise,
  });
  const { router } = await show();
  const pack = (name: string) => button(`${tr('mobile.handoff.export')} ${name}`);
  const progress = page.getByText(`${tr('mobile.handoff.export')} · Film a`);
  await pack('Film a').click();
  await expect.element(progress).toBeVisible();
  await expect.element(button(tr('common.retry'))).toBeVisible();
  gone = false;
  await button(tr('common.retry')).click();
  await expect.element(button(tr('common.retry'))).not.toBeInTheDocument();
  // Reading the lists again must not take the running packing out of view.
  await expect.element(progress).toBeVisible();
  await expect.element(pack('Film a')).toBeDisabled();
  // Opening another project is still allowed, though the pack button of Film a is disabled.
  await button('Film b').click();
  await button(tr('common.confirm')).click();
  await expect.poll(() => router.state.location.pathname).toBe('/dub');
  // A quit would cut it off, and asks.
  expect(activeAppWorkCount()).toBe(1);
  // A failed packing has to end the counted work as well, or the count would stay at 1.
  packed.resolve({ status: 507, body: { detail: 'No room left' } });
  await expect.poll(activeAppWorkCount).toBe(0);
  openDub([]);
});

test('a search leads to what it finds among other kinds; a converted film is played there, and is no script', async () => {
  // Its text is empty, so "winter" can find it only by the source name, while the take below is
  // found by its text.
  const film = {
    id: 'f',
    text: '',
    mode: 'convert',
    source_name: 'Winter.mp4',
    audio_path: 'f.wav',
    video_path: 'f.mp4',
  };
  const take = { id: 't', text: 'Winter comes', mode: 'clone', audio_path: 't.wav' };
  answerRequests({ ...lists, 'GET /projects': { body: films }, 'GET /history': { body: [film, take] } });
  await show();
  await page.getByRole('searchbox').fill('winter');
  // Two hits, film and take, give the count 2. The blank before it is optional, and last() settles
  // on one button if several match.
  await page
    .getByRole('button', { name: /^History ?2$/ })
    .last()
    .click();
  await expect.element(page.getByText('Winter.mp4')).toBeVisible();
  await expect.element(button(tr('convert.video_result'))).toBeVisible();
  // Two results but one reuse button: the converted film has no text to use again.
  expect(button(tr('clone.history_reuse')).elements()).toHaveLength(1);
});

test('without any project the page leads to what else somebody has made', async () => {
  // This voice list replaces the empty one from the shared answers.
  answerRequests({ ...lists, 'GET /projects': { body: [] }, 'GET /profiles': { body: [voice('Ms Keller')] } });
  await show();
  await page.getByRole('main').getByText(tr('projects.empty')).getByRole('button').click();
  await expect.element(page.getByText('Ms Keller')).toBeVisible();
});

test('the sound of an imported book goes once neither a project nor an open document has it', async () => {
  // A fresh folder name for each run. The removal address uses only that middle part:
  // "books/<id>/Harbour.m4b" split at the slashes gives the id at index 1.
  const output = `books/${crypto.randomUUID()}/Harbour.m4b`;
  const removal = `DELETE /longform/imported/${output.split('/')[1]}`;
  // Goes from needed, when no removal may come, over away, when it is answered with 503, to there,
  // when it succeeds.
  let state = 'needed';
  const made = answerRequests({
    ...lists,
    'GET /projects': { body: [] },
    [removal]: () => {
      expect(state).not.toBe('needed');
      return state === 'away' ? { status: 503 } : { body: {} };
    },
  });
  // Both projects point to the same sound, so deleting the first must leave it for the second.
  for (const name of ['Harbour', 'Copy'])
    await projectLibrary.save(name, 'audiobook', { ...blankLongformDraft(), output });
  noteImportedSound(output);
  // The open document is the third holder and keeps the sound after both projects are deleted.
  editLongform('audiobook', { output });
  const { router } = await show();
  for (const name of ['Harbour', 'Copy']) {
    await button(`${tr('common.delete')} ${name}`).click();
    await button(tr('common.delete')).click();
    await expect.element(button(name)).not.toBeInTheDocument();
  }
  // Leaves the page and opens it afresh, the moment at which an unused sound is expected to be
  // removed.
  const comeBack = async () => {
    await router.navigate({ to: '/dub' });
    await router.navigate({ to: '/projects' });
  };
  // The open document still has the sound, so a removal on this visit would fail the check in the
  // answer.
  await comeBack();
  editLongform('audiobook', blankLongformDraft());
  state = 'away';
  await comeBack();
  // Waits for the refused attempt before the state changes, so that it is this one that meets the
  // 503.
  await expect.poll(() => made).toContain(removal);
  state = 'there';
  await comeBack();
  // The noted sound leaves the stored list after the removal that succeeds on the last visit.
  await expect.poll(() => readStoredList('ondrelle.longform.imported-sounds')).toEqual([]);
});
