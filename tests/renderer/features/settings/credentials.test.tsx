/*
 * Tests saving and removing the Hugging Face token and the keys of the translation services. The
 * token's state comes from a variable that saving replaces, so the page shows it as valid only
 * after reading again. The service settings are written one request at a time, and the test
 * records them to check their order and where a failure stops them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CredentialSettings } from '#page/features/settings/credentials/credential-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const STATE = 'GET /api/settings/hf-token/state';
/**
 * No token is saved in the app, so none can be removed there. The one from the environment has
 * whoami_ok null, shown as not checked rather than invalid.
 */
const sources = [
  { source: 'app', set: false },
  { source: 'env', set: true, masked: 'hf_…q7', whoami_ok: null },
];

test('a token is saved without the blanks around it and leaves the field; it can go together with that of the hub’s program', async () => {
  const bodies: unknown[] = [];
  let state = sources;
  const made = answerRequests({
    [STATE]: () => ({ body: { sources: state, active: 'env' } }),
    async 'POST /api/settings/hf-token'(request) {
      bodies.push(await request.json());
      // The cast is needed because the type inferred from the list above knows whoami_ok only as
      // null, not as true.
      state = [{ source: 'app', set: true, masked: 'hf_…a1', whoami_ok: true }, sources[1]!] as typeof sources;
      return { body: {} };
    },
    'DELETE /api/settings/hf-token': { body: {} },
  });
  await showStudio({ pages: { '/': () => null }, frame: CredentialSettings });
  await expect.element(page.getByText('Not checked')).toBeVisible();
  // A locator searches anew at each use, so the same one finds nothing now and the button after
  // the saving.
  const remove = page.getByRole('button', { name: 'Remove token' });
  expect(remove.query()).toBeNull();

  const field = page.getByRole('textbox', { name: 'Hugging Face token' });
  await field.fill('  hf_secret ');
  await page.getByRole('button', { name: 'Save' }).first().click();
  await expect.element(page.getByText('Valid')).toBeVisible();
  await expect.element(field).toHaveValue('');
  expect(bodies).toEqual([{ token: 'hf_secret' }]);

  await remove.click();
  // The switch is what adds the query to the removal, which is recorded with it below.
  await page.getByRole('switch').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Remove token' }).click();
  await expect.poll(() => made).toContain('DELETE /api/settings/hf-token?also_clear_hf_cli=true');
});

test('the settings of a service go out in their order; after a failure they can be saved again', async () => {
  // The first saving uses up two answers, stopping at the 500; the second takes the remaining
  // three, one for each field.
  const answers: Answer[] = [{ body: {} }, { status: 500 }, { body: {} }, { body: {} }, { body: {} }];
  const written: string[] = [];
  answerRequests({
    [STATE]: { body: { sources } },
    'GET /engines/translation': {
      body: { engines: ['google', 'microsoft'].map((id) => ({ id, display_name: id, configured: id === 'google' })) },
    },
    async 'POST /system/set-env'(request) {
      const { key, value } = (await request.json()) as { key: string; value: string };
      written.push(`${key}=${value}`);
      return answers.shift()!;
    },
  });
  await showStudio({ pages: { '/': () => null }, frame: CredentialSettings });
  const field = (name: string) => page.getByRole('textbox', { name: `Microsoft Azure · ${name}` });
  // Each section has a Save button of the same name; the fourth belongs to Microsoft Azure.
  const save = page.getByRole('button', { name: 'Save' }).nth(3);
  await expect.element(page.getByPlaceholder(/^A key is saved/)).toHaveAccessibleName('Google Cloud · API key');
  // Filled in as address, region, key, but expected to go out as key, region, address, so the
  // order doesn't come from typing.
  await field('Address').fill('https://words.example');
  await field('Region').fill(' westeurope ');
  await field('API key').fill('k3y');
  await save.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // The address isn't sent after the region has failed. splice(0) also empties the record, so the
  // index below counts from the second saving.
  expect(written.splice(0)).toEqual(['MICROSOFT_API_KEY=k3y', 'MICROSOFT_REGION=westeurope']);
  // What was typed has to stay after a failure, even the key whose own request went through.
  await expect.element(field('API key')).toHaveValue('k3y');

  await save.click();
  await expect.element(field('API key')).toHaveValue('');
  // The second saving starts again from the key, so the address is the third write, at index 2.
  expect(written[2]).toBe('MICROSOFT_BASE_URL=https://words.example');
});
