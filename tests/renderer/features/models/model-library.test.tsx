/*
 * Checks which models the library lists and in what order, by reading its level 3 headings before
 * and after the optional part is unfolded.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ModelLibrary } from '#page/features/models/packs/model-library.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

test('the models that are needed, there or advised stand first; the rest unfolds, and what cannot run is left out', async () => {
  const model = (label: string, more: object = {}) => ({ repo_id: `makers/${label}`, label, role: 'tts', ...more });
  // Listed in the reverse of the expected order, so the order of the answer alone cannot pass.
  // `Foreign` is required as well as unsupported, which shows that being needed does not bring
  // back a model that cannot run.
  const models = [
    model('Other'),
    model('Advised', { curated: true }),
    model('There', { installed: true }),
    model('Foreign', { supported: false, required: true }),
    model('Needed', { required: true }),
  ];
  answerRequests({ 'GET /models': { body: { models } }, 'GET /models/install/status': { body: { jobs: [] } } });
  await showStudio({ pages: { '/': () => null }, frame: () => <ModelLibrary /> });
  const names = () =>
    page
      .getByRole('heading', { level: 3 })
      .elements()
      .map(({ textContent }) => textContent);
  await expect.poll(names).toEqual(['Needed', 'There', 'Advised']);
  // The count is 1 because only `Other` is folded away; `Foreign` is not counted.
  await page.getByRole('button', { name: 'Show optional models (1)' }).click();
  await expect.poll(names).toEqual(['Needed', 'There', 'Advised', 'Other']);
});
