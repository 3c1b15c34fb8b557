/*
 * Checks that the usage settings leave out whatever the stats answer has no figure for, first with
 * nothing made and then with a few takes, by changing the answer behind one mounted page and
 * having it read again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { UsageSettings } from '#page/features/settings/usage/usage-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => vi.unstubAllGlobals());

test('nothing shows for what isn’t there', async () => {
  const none = { takes: 0, audio_seconds: 0, voices: 2, active_days: 0, dubs: 0, starred: 0 };
  let summary: object = none;
  answerRequests({ 'GET /stats/usage': () => ({ body: summary }) });
  await showStudio({ pages: { '/': () => null }, frame: UsageSettings });
  await expect.element(page.getByText('Make your first take')).toBeVisible();
  await expect.element(page.getByText('Voices')).not.toBeInTheDocument();

  // The handler reads summary at each request, so the new value reaches the page with the refetch
  // that follows. dubs stays 0 here, and nothing is given by language.
  summary = { ...none, takes: 3, starred: 1, by_mode: [{ name: 'clone', count: 3 }] };
  await queryClient.invalidateQueries();
  await expect.element(page.getByText('Voice cloning')).toBeVisible();
  await expect.element(page.getByText('Starred')).toBeVisible();
  for (const absent of ['Dubs', 'By language', 'since'])
    await expect.element(page.getByText(absent)).not.toBeInTheDocument();
});
