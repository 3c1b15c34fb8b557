/*
 * Drives the page of saved voices in a browser against answered requests and checks what becomes
 * of focus and of typed text. `showPage` mounts the page beside a plain second route, so a test
 * can leave and come back. What the server holds is an object that the tests change between
 * requests; the page learns of it when the profiles are fetched again.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SavedVoicesPage } from '#page/features/voices/saved-voices-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

// The query client is shared by the whole module, so voices fetched in one test would still be
// cached in the next.
beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const showPage = () =>
  showStudio({
    pages: { '/personas': SavedVoicesPage, '/clone': () => 'Cloning' },
    frame: () => (
      <main className="@container/workspace flex h-dvh flex-col">
        <Outlet />
      </main>
    ),
  });

test('Escape answers an open question first, then closes the editor; so does a change of page', async () => {
  answerRequests({ 'GET /profiles': { body: [voice('Ada')] } });
  const { router } = await showPage();
  const edit = page.getByRole('group', { name: 'Ada' }).getByRole('button', { name: tr('paneActions.edit') });
  const editor = page.getByRole('complementary', { name: tr('paneActions.edit') });
  const remove = editor.getByRole('button', { name: tr('common.delete') });
  // Opened by keyboard from a focused button, because the test later expects focus to come back to
  // that same button.
  const open = async () => {
    (await edit.findElement()).focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(editor).toBeVisible();
  };
  await expect.element(edit).toBeInTheDocument();
  await open();
  await remove.click();
  await expect.element(editor.getByText(tr('clone.delete_profile_confirm', { name: 'Ada' }))).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(remove).toHaveFocus();
  // The first Escape has answered the question alone: the editor is still there with focus on its
  // delete button, and this second one closes it.
  await userEvent.keyboard('{Escape}');
  await expect.element(editor).not.toBeInTheDocument();
  await expect.element(edit).toHaveFocus();

  await open();
  await router.navigate({ to: '/clone' });
  await expect.element(page.getByText('Cloning')).toBeVisible();
  await router.navigate({ to: '/personas' });
  await expect.element(edit).toBeInTheDocument();
  await expect.element(editor).not.toBeInTheDocument();
});

test('what is saved elsewhere shows beside unsaved words, which outlive the voice', async () => {
  // The handler returns this same object at every request, so putting a new `body` into it changes
  // what the next fetch gets.
  const list = { body: [voice('Ada')] };
  answerRequests({ 'GET /profiles': () => list });
  await showPage();
  await page
    .getByRole('group', { name: 'Ada' })
    .getByRole('button', { name: tr('paneActions.edit') })
    .click();
  const editor = page.getByRole('complementary', { name: tr('paneActions.edit') });
  await editor.getByLabelText(tr('clone.transcript')).fill('Typed for an hour');
  list.body = [voice('Ada', { ref_text: 'Theirs', instruct: 'calm' })];
  await queryClient.invalidateQueries({ queryKey: queryKeys.profiles });
  // The style was untouched and takes the new value; this also shows that the refetch has arrived
  // before the transcript is checked.
  await expect.element(editor.getByLabelText(tr('clone.style'))).toHaveValue('calm');
  await expect.element(editor.getByLabelText(tr('clone.transcript'))).toHaveValue('Typed for an hour');

  list.body = [];
  await queryClient.invalidateQueries({ queryKey: queryKeys.profiles });
  await expect.element(editor.getByRole('alert')).toHaveTextContent('“Ada” was deleted');
  await expect.element(editor.getByText('Typed for an hour')).toBeVisible();
  await editor
    .getByRole('button', { name: tr('common.close') })
    .last()
    .click();
  await expect.element(editor).not.toBeInTheDocument();
});

test('whoever deletes voices by keyboard goes on with the next one, and after the last with the ways to new ones', async () => {
  const list = { body: [voice('Ada'), voice('Ben')] };
  // Drops the first voice whichever one was asked for, which is right as long as the loop deletes
  // in list order: Ada, then Ben.
  const remove = () => {
    list.body = list.body.slice(1);
    return { body: {} };
  };
  answerRequests({ 'GET /profiles': () => list, 'DELETE /profiles/Ada': remove, 'DELETE /profiles/Ben': remove });
  await showPage();
  // Pairs the voice to delete with the element that should have focus afterwards. `exact` keeps
  // out buttons whose names merely contain Ben.
  for (const [name, next] of [
    ['Ada', page.getByRole('button', { name: 'Ben', exact: true })],
    ['Ben', page.getByRole('link', { name: tr('clone.title') }).last()],
  ] as const) {
    const tools = page.getByRole('group', { name });
    (await tools.getByRole('button', { name: tr('clone.delete_profile') }).findElement()).focus();
    await userEvent.keyboard('{Enter}');
    (
      await page
        .getByRole('dialog')
        .getByRole('button', { name: tr('common.delete') })
        .findElement()
    ).focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(next).toHaveFocus();
  }
});
