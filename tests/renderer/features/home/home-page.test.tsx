import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { HomePage } from '#page/features/home/home-page.tsx';
import { newestProjects } from '#page/features/home/recent-projects.ts';
import { ProjectsPage } from '#page/features/projects/projects-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { longformSession, replaceLongform } from '#page/lib/longform/longform-session.ts';
import { projectLibrary } from '#page/lib/longform/project-library.ts';
import { blankLongformDraft } from '#page/lib/longform/draft.ts';
import { contributors } from '#shared/config/contributors.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { dubLine, openDub, shownLines } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(async () => {
  vi.unstubAllGlobals();
  // Tests write to this shared object and to the project library, so a leftover address or story
  // would show up on the next test's home page.
  outsideAddresses.website = null;
  await projectLibrary.clear();
});

const button = (name: string | RegExp) => page.getByRole('button', { name });
const Other = () => <p>elsewhere</p>;
const Frame = () => (
  <main className="@container/workspace flex h-dvh flex-col">
    <Outlet />
  </main>
);
/**
 * The routes only need to exist for navigation to succeed; a test that looks at what is behind one
 * swaps in the real page.
 */
const pages = {
  '/': HomePage,
  '/dub': Other,
  '/stories': Other,
  '/clone': Other,
  '/design': Other,
  '/projects': Other,
};
const show = () => showStudio({ pages, frame: Frame });
const broken = { status: 500, body: { detail: 'Broken' } };
const film = (id: string) => ({ id, name: `Film ${id}`, updated_at: 1_700_000_000 });

test('without anything made yet there are only the ways in, and none to a page that is not there', async () => {
  answerRequests({});
  await show();
  await expect.element(page.getByRole('link', { name: new RegExp(tr('homeUi.dub')) })).toBeVisible();
  await expect.element(page.getByText(tr('homeUi.transcribe'))).not.toBeInTheDocument();
  expect(page.getByRole('listitem').elements()).toHaveLength(0);
});

test('the newest projects come first, whatever tells their age', () => {
  // The two kinds keep time in different units: a film's 1_700_000_000 is in seconds, the book's
  // 1_700_000_000_001 in milliseconds, which makes the book one millisecond newer.
  const book = { id: 'b', name: 'Book', mode: 'stories', draft: blankLongformDraft() } as const;
  const dubs = ['1', '2', '3', '4'].map((id) => film(id));
  // Six projects go in and four come out. Films of equal age keep their order, so film 4 drops
  // out, as does the one without any date.
  const newest = newestProjects([...dubs, { id: 'old', name: 'Old' }], [{ ...book, updatedAt: 1_700_000_000_001 }]);
  expect(newest.map(({ id }) => id)).toEqual(['b', '1', '2', '3']);
});

test('a project never takes away work without a question, and the one at work is only gone on with', async () => {
  // An open dub with an unsaved line is the work that opening another film would replace.
  openDub([dubLine('1', 'unsaved')]);
  const story = await projectLibrary.save('Tale', 'stories', { ...blankLongformDraft(), script: 'saved' });
  // The session holds the same project id as the saved story but a newer script. Loading the story
  // from the library again would bring back 'saved', so the script tells whether the session was
  // left alone.
  replaceLongform('stories', { projectId: story.id, script: 'newer than saved' });
  answerRequests({ 'GET /projects': { body: [film('a')] }, 'GET /projects/a': broken });
  const { router } = await show();
  await button(/Tale/).click();
  await expect.poll(() => router.state.location.pathname).toBe('/stories');
  expect(longformSession.getState().drafts.stories.script).toBe('newer than saved');

  await router.navigate({ to: '/' });
  await button(/Film a/).click();
  // Cancelling has to leave the film on offer, so the same button is clicked again, this time to
  // confirm.
  await button(tr('common.cancel')).click();
  await button(/Film a/).click();
  await button(tr('common.confirm')).click();
  // What can't be opened says so, and the page stays.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Broken');
  // The load fails after the question was confirmed, and even then the open line must survive: it
  // may be replaced only once the new project has arrived.
  expect([router.state.location.pathname, shownLines()[0]!.text]).toEqual(['/', 'unsaved']);
  // `afterEach` doesn't touch the open dub, so it is emptied here.
  openDub([]);
});

test('exports and voices lead to where the others of their kind are', async () => {
  answerRequests({
    'GET /export/history': { body: [{ id: 'e', filename: 'Tale.mp3', destination_path: '/tmp/Tale.mp3' }] },
    'GET /profiles': { body: [{ id: 'v', name: 'Mara', kind: 'design' }] },
  });
  const { router } = await showStudio({ pages: { ...pages, '/projects': ProjectsPage }, frame: Frame });
  for (const [link, shown] of [
    ['Tale.mp3', 'projects.exports'],
    [`${tr('clone.saved_profiles')}: ${tr('projects.all')}`, 'projects.voice_profiles'],
  ] as const) {
    await page.getByRole('link', { name: link }).click();
    // The pressed filter shows that the link carried the kind along, and didn't just open the
    // page.
    await expect.element(button(tr(shown))).toHaveAttribute('aria-pressed', 'true');
    await router.navigate({ to: '/' });
  }
});

test('the title leads to the website, which shows over the window', async () => {
  outsideAddresses.website = 'https://studio.example/';
  const open = vi.fn(() => Promise.resolve());
  bridgeDouble({ browser: { open } });
  answerRequests({});
  await show();
  await page.getByRole('link', { name: tr('homeUi.title') }).click();
  expect(open).toHaveBeenCalledWith('https://studio.example/');
  // Focus stays on the title, so the keyboard is still where it was when the website closes.
  expect(document.activeElement).toHaveTextContent(tr('homeUi.title'));
});

test('the people who build the studio are named, with the way to each', async () => {
  const person = { portrait: null, commits: 9 };
  const ida = {
    ...person,
    login: 'ida',
    name: 'Ida Sample',
    creator: true,
    website: 'https://ida.example/',
    social: null,
  };
  // Otto has neither name nor website, so his login is his label and his GitHub page his link. Ida
  // has a website, which is reached through the button that bears her name.
  contributors.core = [ida];
  contributors.others = [{ ...person, login: 'otto' }];
  const openExternal = vi.fn(() => Promise.resolve());
  bridgeDouble({ files: { openExternal } });
  answerRequests({});
  await show();
  await page.getByRole('link', { name: 'otto' }).click();
  await button(/Ida Sample/).click();
  await page.getByRole('link', { name: tr('homeUi.website') }).click();
  expect(openExternal.mock.calls).toEqual([['https://github.com/otto'], ['https://ida.example/']]);
  Object.assign(contributors, { core: [], others: [] });
});
