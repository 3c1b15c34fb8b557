/*
 * Checks how dubs are saved as projects, opened again and kept from overwriting one another. Most
 * tests show the project list by itself, over a dub in the shared session, and answer the project
 * requests from the test. Two things in the session decide what happens: project, which says where
 * a save goes, and isSaved, which says whether there is anything to lose. A project carries
 * updated_at, the state that was opened, and the backend refuses a save if its own is newer. The
 * later tests hold back, refuse or fail single answers to see what becomes of changes made in
 * between.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { SaveQuestion } from '#page/app/notices/save-question.tsx';
import { DubProjects } from '#page/features/dubbing/projects/dub-projects.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { dubSession, patch } from '#page/lib/dubbing/dub-session.ts';
import { projectPayload } from '#page/lib/dubbing/projects.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';
import { restoreDubDraft } from '#page/lib/dubbing/restore-draft.ts';
import { ProfileUsagePanel } from '#page/speech/voices/profile-usage.tsx';
import { dubLine, openDub, shownLines, typeLine } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

beforeEach(() => {
  // Cached projects would otherwise pass from one test to the next, as the client is shared.
  queryClient.clear();
  openDub([dubLine('1', 'a')], { filename: 'film.mp4' });
});
afterEach(() => vi.unstubAllGlobals());

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' });
const name = page.getByRole('textbox', { name: tr('sidebar.save_project') });
const show = (content: ReactNode) => render(<QueryClientProvider client={queryClient}>{content}</QueryClientProvider>);
/**
 * The id doubles as the time of the last change: project 3 has updated_at 3, and a higher id is a
 * newer project.
 */
const project = (id: string, fields = {}) => ({ id, name: `Film ${id}`, updated_at: Number(id), ...fields });

test('a dub is saved to a new project first, then to the same one, and as a copy on request', async () => {
  const sent: [method: string, name: unknown][] = [];
  // The first request fails; each later one gets an id from its number, so the second makes p2.
  // That is why the PUT below goes to p2.
  const save = async (request: Request) => {
    sent.push([request.method, ((await request.json()) as { name: string }).name]);
    return sent.length === 1 ? { status: 507, body: { detail: 'Disk full' } } : { body: { id: `p${sent.length}` } };
  };
  answerRequests({ 'GET /projects': { body: [] }, 'POST /projects': save, 'PUT /projects/p2': save });
  await show(<DubProjects />);
  // A dub that was never saved proposes the name of its film.
  await expect.element(name).toHaveValue('film.mp4');
  await name.fill(' Lighthouse ');
  await button(tr('common.save')).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Disk full');
  // A double click makes one project.
  const press = (await button(tr('common.save')).findElement()) as HTMLElement;
  press.click();
  press.click();
  await expect.element(page.getByText(tr('app.toast_project_saved'))).toBeVisible();
  typeLine('1', 'b');
  await expect.element(page.getByText(tr('sidebar.changed_since_saved'))).toBeVisible();
  // The session has a project by now, so the save goes to that one by PUT.
  await button(tr('common.save')).click();
  await expect.poll(() => sent.length).toBe(3);
  await button(tr('sidebar.save_new_project')).click();
  // The fourth request made this copy, and the session now belongs to it and no longer to p2.
  await expect.poll(() => dubSession.getState().project?.id).toBe('p4');
  expect(sent.map(([method]) => method)).toEqual(['POST', 'POST', 'PUT', 'POST']);
  // The spaces typed around the name are not sent.
  expect(sent.every(([, sentName]) => sentName === 'Lighthouse')).toBe(true);
  await name.fill('  ');
  await expect.element(button(tr('common.save'))).toBeDisabled();
});

test('while a book is being made, saved dubs say what they wait for, and nothing does where there are none', async () => {
  // The answer reads this variable on each request, so the list changes with the next refetch.
  let projects: unknown[] = [];
  patch({ jobId: null });
  answerRequests({ 'GET /projects': () => ({ body: projects }) });
  longformSession.setState({ active: 'audiobook' });
  await show(<DubProjects />);
  await expect.element(page.getByText(tr('projects.empty'))).toBeVisible();
  // With no saved dub to open, there is nothing to wait for and the notice would be out of place.
  await expect.element(page.getByText(tr('dubWorkspace.storyBusy'))).not.toBeInTheDocument();
  projects = [project('1')];
  await queryClient.refetchQueries({ queryKey: queryKeys.projects });
  await expect.element(page.getByText(tr('dubWorkspace.storyBusy'))).toBeVisible();
  await expect.element(button(/Film 1/)).toBeDisabled();
  longformSession.setState({ active: null });
  await expect.element(button(/Film 1/)).toBeEnabled();
  await expect.element(page.getByText(tr('dubWorkspace.storyBusy'))).not.toBeInTheDocument();
});

test('what another device has saved since is overwritten, or gets a copy beside it, only when somebody says so', async () => {
  const sent: unknown[] = [];
  // Plays a backend whose project was changed after state 3: a save that names 3 is refused, and
  // one that names no state goes through. A saved project is at state 5 afterwards.
  const save = async (request: Request) => {
    const { updated_at: opened } = (await request.json()) as { updated_at?: number };
    sent.push([request.method, opened]);
    if (opened === 3) return { status: 409, body: { detail: { code: 'saved_meanwhile' } } };
    return { body: { id: request.method === 'POST' ? '4' : '3', updated_at: 5 } };
  };
  answerRequests({ 'GET /projects': { body: [] }, 'POST /projects': save, 'PUT /projects/3': save });
  await show(
    <>
      <DubProjects />
      <SaveQuestion />
    </>,
  );
  // Puts the session back to project 3 as opened at state 3 each time, so every save runs into the
  // refusal and its question.
  const saveAnd = async (choice: string) => {
    patch({ project: project('3'), isSaved: false });
    await button(tr('common.save')).click();
    await page.getByRole('dialog').getByRole('button', { name: choice }).click();
  };
  await saveAnd(tr('common.cancel'));
  await expect.element(button(tr('common.save'))).toBeEnabled();
  // The refusal was answered with a question, so it isn't shown as a failure too.
  expect(page.getByRole('alert').elements()).toEqual([]);
  await saveAnd(tr('projectActions.save_copy'));
  await expect.poll(() => dubSession.getState().project?.id).toBe('4');
  await saveAnd(tr('projectActions.overwrite'));
  await expect.poll(() => dubSession.getState().isSaved).toBe(true);
  await button(tr('common.save')).click();
  // The state from the last answer was taken over. Had the session kept 3, this save would be
  // refused again.
  await expect.poll(() => sent.at(-1)).toEqual(['PUT', 5]);
  // Cancelling leaves one refused PUT. The copy follows its refusal with a POST, the overwriting
  // with a PUT, both without a state; the last save needs no question.
  expect(sent).toEqual([
    ['PUT', 3],
    ['PUT', 3],
    ['POST', undefined],
    ['PUT', 3],
    ['PUT', undefined],
    ['PUT', 5],
  ]);
});

test('“Overwrite” saves the dub that it was asked about, also when another window has opened another one meanwhile', async () => {
  const sent: string[] = [];
  answerRequests({
    'GET /projects': { body: [] },
    'PUT /projects/3': async (request) => {
      const body = (await request.json()) as { updated_at?: number; state: { dubSegments: { text: string }[] } };
      // The refused attempt isn't recorded, so sent holds just the lines that were really stored.
      if (body.updated_at === 3) return { status: 409, body: { detail: { code: 'saved_meanwhile' } } };
      sent.push(...body.state.dubSegments.map(({ text }) => text));
      return { body: { id: '3', updated_at: 5 } };
    },
  });
  await show(
    <>
      <DubProjects />
      <SaveQuestion />
    </>,
  );
  patch({ project: project('3'), isSaved: false });
  await button(tr('common.save')).click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // Another dub takes the place in the session while the question is still open.
  openDub([dubLine('2', 'b')], { jobId: 'other', project: project('4') });
  await page
    .getByRole('dialog')
    .getByRole('button', { name: tr('projectActions.overwrite') })
    .click();
  // The lines are those from the moment of saving, a and not b; otherwise the other dub would be
  // written over project 3.
  await expect.poll(() => sent).toEqual(['a']);
  // The answer for project 3 must not attach the dub that is open now to it.
  expect(dubSession.getState().project?.id).toBe('4');
});

test('a saved dub opens after a question, and not over changes that were made meanwhile', async () => {
  // Holds back the first load of the project until the test calls answer, which leaves time to
  // type while it is on its way.
  let answer = (): void => undefined;
  const asked = new Promise<void>((resolve) => (answer = resolve));
  let tries = 0;
  let kept: string[] = [];
  answerRequests({
    'GET /projects': { body: Array.from({ length: 9 }, (_, index) => project(`${index}`)) },
    'PUT /projects/3': async (request) => {
      const { state } = (await request.json()) as { state: { dubSegments: { text: string }[] } };
      kept = state.dubSegments.map(({ text }) => text);
      return { body: { id: '3' } };
    },
    'GET /projects/3': async () => {
      if (tries++ === 0) await asked;
      return { body: project('3', { state: { dubJobId: 'job', dubSegments: [dubLine('x', 'Saved')] } }) };
    },
  });
  await show(<DubProjects />);
  // The answer lists them from 0 to 8, and the page puts the newest first.
  await expect.element(button(/^Film/).first()).toHaveTextContent('Film 8');
  // Spaces around the words and upper or lower case make no difference to the search.
  await page.getByRole('searchbox').fill(' film 3 ');
  await button(/^Film 3/).click();
  await button(tr('common.confirm')).click();
  await expect.poll(() => tries).toBe(1);
  // The first confirmation was given for a dub with a in it. This change came later, so it isn't
  // covered by that.
  typeLine('1', 'b');
  answer();
  await expect.element(page.getByText(tr('projects.draft_changed'))).toBeVisible();
  expect(shownLines()[0]!.text).toBe('b');
  await button(tr('common.confirm')).click();
  // The second confirmation knows of the change, so now the saved lines may replace it.
  await expect.poll(() => shownLines()[0]!.text).toBe('Saved');
  expect(dubSession.getState().isSaved).toBe(true);
  typeLine('x', 'Corrected');
  await button(/^Film 3/).click();
  await button(tr('projectActions.save_first')).click();
  // Saving first sends the corrected line to the project before anything is loaded over it.
  await expect.poll(() => kept).toEqual(['Corrected']);
  // While speech is being generated no other dub can be opened.
  patch({ phase: 'generating' });
  await expect.element(button(/^Film 3/)).toBeDisabled();
});

// The saved project has the text a. A draft with a should turn out as saved, one with b as
// changed.
test.for([
  ['hasn’t changed', 'a', 'app.toast_project_saved'],
  ['has changed', 'b', 'sidebar.changed_since_saved'],
] as const)('a saved dub that an earlier version left open knows that it %s', async ([, text, expected]) => {
  // A draft without isSaved can't tell by itself whether it matches its project, so it has to be
  // compared with the saved one.
  const { isSaved: _, ...left } = dubSession.getState();
  const saved = { ...project('3'), ...projectPayload(dubSession.getState(), 'Film 3') };
  let asked = 0;
  answerRequests({
    'GET /projects': { body: [project('3')] },
    'GET /projects/3': () => (asked++ === 0 ? { status: 503, body: {} } : { body: saved }),
  });
  const draft = { ...left, project: project('3'), segments: [dubLine('1', text)] };
  // The true replaces the whole state. Merged instead, the isSaved of the dub before would remain
  // and answer the question by itself.
  dubSession.setState(restoreDubDraft(draft), true);
  await show(<DubProjects />);
  await expect.element(button(/^Film 3/)).toBeVisible();
  // The failed attempt has to be over first. Renewing the projects then leads to a second one,
  // which brings the saved lines.
  await expect.poll(() => asked).toBe(1);
  await queryClient.invalidateQueries({ queryKey: queryKeys.projects });
  await expect.element(page.getByText(tr(expected))).toBeVisible();
});

test('a voice tells where it speaks, and opens the dubs that use it', async () => {
  const projects = [{ project_id: '3', project_name: 'Film 3', segment_count: 2 }];
  // The dub's count of two segments is apart from the four clips that were spoken elsewhere; the
  // text below shows the latter.
  answerRequests({
    'GET /profiles/ada/usage': { body: { synth_total: 4, project_total_segments: 2, projects } },
    'GET /projects/3': { body: project('3', { state: { dubSegments: [dubLine('x', 'Saved')] } }) },
  });
  await show(<ProfileUsagePanel id="ada" />);
  await expect.element(page.getByText(tr('voice_profile.synth_clips', { count: 4 }))).toBeVisible();
  await button(/^Film 3/).click();
  // The dub from the setup is still open with a line in it, so opening from here asks first, as
  // the project list does.
  await button(tr('common.confirm')).click();
  await expect.poll(() => dubSession.getState().project?.id).toBe('3');
});
