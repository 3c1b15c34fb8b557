/*
 * Installs the Quality pack from the settings page, with downloads pointed at a hub that the test
 * starts. The terms dialog interrupts the installation, and after consent the pack must become
 * usable without a second press on Install. The service's own model list then confirms the result.
 */
import { expect, test } from 'vitest';
import { SHERPA_PARAKEET, SHERPA_TINY, WHISPER_LARGE } from '#shared/utils/models-and-engines.ts';
import { startApp, until } from '#tests/support/app.ts';
import { startHub } from '#tests/support/installs.ts';
import { withTerms } from '#tests/support/other-models.ts';

test('a pack is downloaded and put to use; the terms that keep one of its models back are asked for, and it then goes on by itself', async () => {
  const hub = await startHub();
  // This model is the one given terms, and it is also among those expected at the end, so the test
  // fails if its download does not resume after consent.
  const models = [withTerms(SHERPA_PARAKEET)];
  const app = await startApp({
    env: { HF_ENDPOINT: hub.url, KESTRANE_SPEECH_CONTROL: JSON.stringify({ models }) },
  });
  const page = await app.page();
  await until('the speech service', () => page.evaluate(async () => (await fetch('/api/health')).ok));
  await page.evaluate(() => void (location.hash = '/settings/models'));
  await page.getByRole('button', { name: 'Quality', exact: true }).click();
  await page.getByRole('button', { name: /^Install Quality/ }).click();

  const terms = page.getByRole('dialog', { name: 'A licence needs your consent' });
  await terms.getByRole('checkbox').click();
  await terms.getByRole('button', { name: 'Accept licence' }).click();
  await terms.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Use Quality' }).waitFor();
  const installed = await page.evaluate(async () => {
    const { models } = (await (await fetch('/api/models')).json()) as {
      models: { repo_id: string; installed: boolean }[];
    };
    return models.filter((model) => model.installed).map(({ repo_id }) => repo_id);
  });
  // Further installed models and another order are accepted.
  expect(installed).toEqual(expect.arrayContaining([WHISPER_LARGE, SHERPA_TINY, SHERPA_PARAKEET]));
});
