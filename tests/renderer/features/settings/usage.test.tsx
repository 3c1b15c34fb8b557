import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { formatDuration } from '#page/features/settings/usage/format-duration.ts';
import { UsageSettings } from '#page/features/settings/usage/usage-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => vi.unstubAllGlobals());

test('lengths carry over, and nothing shows for what isn’t there', async () => {
  const lengths: [unknown, string][] = [
    [undefined, '0 s'],
    [-4, '0 s'],
    [59.4, '59 s'],
    [59.5, '1 m 0 s'],
    [3599, '59 m 59 s'],
    [3600, '1 h 0 m'],
    [100_000, '27 h 46 m'],
  ];
  for (const [seconds, text] of lengths) expect(formatDuration(seconds)).toBe(text);

  const none = { takes: 0, audio_seconds: 0, voices: 2, active_days: 0, dubs: 0, starred: 0 };
  let summary: object = none;
  answerRequests({ 'GET /stats/usage': () => ({ body: summary }) });
  await showStudio({ pages: { '/': () => null }, frame: UsageSettings });
  await expect.element(page.getByText('Make your first take')).toBeVisible();
  await expect.element(page.getByText('Voices')).not.toBeInTheDocument();

  summary = { ...none, takes: 3, starred: 1, by_mode: [{ name: 'clone', count: 3 }] };
  await queryClient.invalidateQueries();
  await expect.element(page.getByText('Voice cloning')).toBeVisible();
  await expect.element(page.getByText('Starred')).toBeVisible();
  for (const absent of ['Dubs', 'By language', 'since'])
    await expect.element(page.getByText(absent)).not.toBeInTheDocument();
});
