/*
 * Checks what the voice library remembers when the user goes to a page without it and comes back:
 * the search text stays, an open question to delete a voice does not. The cache and the layout are
 * shared, so both are set anew before the test.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

beforeEach(() => {
  queryClient.clear();
  setWorkspace({ libraryOpen: true, libraryTab: 'voices' });
});

test('out of sight the library keeps what was looked for, and forgets an open question', async () => {
  answerRequests({ 'GET /profiles': { body: ['Ada', 'Ben', 'Cleo', 'Dan', 'Eve'].map((name) => voice(name)) } });
  const { router } = await showStudio({ pages: { '/clone': () => 'Cloning', '/stories': () => 'Telling' } });
  const search = page.getByRole('searchbox');
  const question = page.getByRole('dialog');
  await search.fill('ad');
  // Looked up within Ada's group, so the button is that of this voice.
  await page
    .getByRole('group', { name: 'Ada' })
    .getByRole('button', { name: tr('clone.delete_profile') })
    .click();
  // Unless the question was open at this point, its absence at the end would prove nothing.
  await expect.element(question).toBeVisible();
  await router.navigate({ to: '/stories' });
  await expect.element(page.getByText('Telling')).toBeVisible();
  await router.navigate({ to: '/clone' });
  // The text has outlived the time the library was out of sight, so coming back doesn't start it
  // afresh.
  await expect.element(search).toHaveValue('ad');
  await expect.element(question).not.toBeInTheDocument();
});
