/*
 * Registers an objection on page b and tries to leave by the router, by the hash and by the
 * browser's Back. "Stay" has to restore both address and page, which is why the three ways can
 * share one setup in a loop. Page b is opened on top of page a first, so that Back has somewhere
 * to go.
 */
import { Outlet } from '@tanstack/react-router';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { LeavingQuestion } from '#page/app/notices/leaving-question.tsx';
import { askBeforeLeaving } from '#page/lib/pages/leaving-question.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

const question = page.getByRole('dialog', { name: 'Leave this page?' });
const answer = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('whoever would end work by going elsewhere is asked, whatever the way, and stays where they were', async () => {
  const frame = () => (
    <>
      <Outlet />
      <LeavingQuestion />
    </>
  );
  const pages = { '/a': () => 'Page a', '/b': () => 'Page b', '/c': () => 'Page c' };
  const { router } = await showStudio({ pages, frame });
  // As the button of a notice does.
  location.hash = '/b';
  await expect.element(page.getByText('Page b')).toBeVisible();
  const release = askBeforeLeaving(() => 'The work stops.');
  // The test also calls `release` itself further down, so a second call has to be harmless.
  onTestFinished(release);
  // The frame hears of it before anybody could press something.
  await new Promise((resolve) => setTimeout(resolve));

  // Functions, so that each way is taken only in its own turn.
  const ways = [() => void router.navigate({ to: '/c' }), () => void (location.hash = '/c'), () => history.back()];
  for (const go of ways) {
    go();
    await expect.element(question).toHaveTextContent('The work stops.');
    await answer('Stay');
    await expect.element(question).not.toBeInTheDocument();
    // Assigning the hash changes the address at once, before anybody has answered, so it has to be
    // put back.
    await expect.poll(() => location.hash).toBe('#/b');
    await expect.element(page.getByText('Page b')).toBeVisible();
  }

  history.back();
  await answer('Leave');
  await expect.element(page.getByText('Page a')).toBeVisible();

  void router.navigate({ to: '/c' });
  await expect.element(question).toBeVisible();
  // The question stays open when its reason ends. Only its words change, and the navigation still
  // waits for an answer.
  release();
  await expect.element(question).toHaveTextContent('The work has ended.');
  await answer('Leave');
  await expect.element(page.getByText('Page c')).toBeVisible();
});
