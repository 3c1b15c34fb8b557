/*
 * Draws the translation settings against answers from a table and checks what each engine's row
 * offers. Every test passes its own engine list to show and may add or replace routes; what comes
 * back is the running list of requests made, which a test reads after its clicks.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { TranslationSettings } from '#page/features/models/translation/translation-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { MODEL_LICENCE_REQUIRED_EVENT } from '#page/lib/models/model-licence.ts';
import { NLLB } from '#shared/utils/models-and-engines.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import type { TranslationEngineList } from '#shared/wire/engines.ts';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

/**
 * Gives back the request list instead of the rendered page, and only once the page has been shown.
 * The table is spread last, so its entries win over the defaults.
 */
const show = (list: TranslationEngineList, table: Parameters<typeof answerRequests>[0] = {}) => {
  const made = answerRequests({
    'GET /engines/translation': { body: list },
    'GET /models': { body: { models: [{ repo_id: NLLB, label: 'NLLB 600M', role: 'translation', size_gb: 2 }] } },
    'GET /models/install/status': { body: { jobs: [] } },
    'GET /model/loaded': { body: { models: [] } },
    ...table,
  });
  return showStudio({ pages: { '/': () => null }, frame: TranslationSettings }).then(() => made);
};
/**
 * NLLB counts as installed as an engine, while its model in the default catalogue has no installed
 * flag. That is why its row still offers a download.
 */
const engines: TranslationEngineList['engines'] = [
  { id: 'nllb', display_name: 'NLLB', category: 'offline', installed: true },
  { id: 'argos', display_name: 'Argos', category: 'offline', installed: false, pip_package: 'argos' },
];
/**
 * Finds a row by its heading, so that buttons of the same name in other rows are not hit.
 */
const row = (name: string) => page.getByRole('listitem').filter({ has: page.getByRole('heading', { name }) });

test('an engine carries its model, can be chosen before it is there, and keeps the words of a failed installation', async () => {
  const made = await show(
    { engines },
    {
      'POST /engines/translation/argos/install': { status: 500, body: { detail: 'No package index' } },
      'POST /engines/translation/select': { body: { active: 'nllb' } },
    },
  );
  await expect.element(row('NLLB').getByRole('button', { name: 'Download' })).toBeVisible();
  await row('Argos').getByRole('button', { name: 'Install' }).click();
  const alert = page.getByRole('alert');
  await expect.element(alert).toBeVisible();
  // The backend's own words are looked for only after the details have been opened.
  await alert.getByRole('button', { name: 'Details' }).click();
  await expect.element(alert).toHaveTextContent('No package index');
  await row('NLLB').getByRole('button', { name: 'Select' }).click();
  // The request goes out some time after the click, so the list is polled and not read once.
  await expect.poll(() => made).toContain('POST /engines/translation/select');
});

test('a choice that lacks terms leads back to them', async () => {
  const models = [{ repo_id: NLLB, fingerprint: 'f' }];
  const asked = vi.fn<(event: Event) => void>();
  window.addEventListener(MODEL_LICENCE_REQUIRED_EVENT, asked);
  // The listener sits on the window and would outlive the test; registered this way, it is removed
  // even when an expectation fails.
  onTestFinished(() => window.removeEventListener(MODEL_LICENCE_REQUIRED_EVENT, asked));
  const refusal = { status: 403, body: { detail: { code: 'model_licence_required', models } } };
  await show({ engines }, { 'POST /engines/translation/select': refusal });
  await row('NLLB').getByRole('button', { name: 'Select' }).click();
  await page.getByRole('alert').getByRole('button', { name: 'Accept licence to use' }).click();
  // Two clicks have led here, the refused selection and the button in the alert, and the terms are
  // asked for twice in all.
  expect(asked).toHaveBeenCalledTimes(2);
});

test('nothing is offered for installation where nothing can be installed', async () => {
  await show({ engines, sandboxed: true });
  // The row must be there first: the next line reads the buttons once without waiting, and an
  // empty page would satisfy it too.
  await expect.element(row('Argos')).toBeVisible();
  expect(row('Argos').getByRole('button').elements()).toEqual([]);
});
