/*
 * Drives the settings for language model providers in a browser page whose requests get scripted
 * answers. `show` serves a catalogue in which `owl` is active, collects the bodies saved for
 * `owl`, and returns once the address field is visible. The tests then type and press, and compare
 * what was sent with what the page shows. The query cache outlives a single test, so it is emptied
 * before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LlmProviders } from '#page/features/models/providers/llm-providers.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import type { LlmProvider } from '#shared/wire/language-models.ts';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

/**
 * A complete provider with nothing fixed by the environment, so that a test names only the fields
 * it is about.
 */
const provider = (id: string, more: Partial<LlmProvider> = {}): LlmProvider => ({
  id,
  display_name: id,
  transport: 'http',
  local: false,
  configured: true,
  base_url: `https://${id}.example/v1`,
  model: 'wren-1',
  needs_account: false,
  has_key: true,
  allow_plain_http: false,
  supports_plain_http: false,
  key_from_env: false,
  base_url_from_env: false,
  model_from_env: false,
  account_from_env: false,
  active_from_env: false,
  ...more,
});

async function show(table: Parameters<typeof answerRequests>[0], providers = [provider('owl'), provider('lark')]) {
  const saved: object[] = [];
  const catalogue = { providers, active: 'owl', engine_active: 'off', engine_from_env: false };
  // The routes in `table` are spread last, so a test can replace a default route as well as add
  // one.
  const made = answerRequests({
    'GET /api/settings/llm-providers': { body: catalogue },
    async 'PUT /api/settings/llm-providers/owl'(request) {
      saved.push((await request.json()) as object);
      return { body: {} };
    },
    ...table,
  });
  await showStudio({ pages: { '/': () => null }, frame: LlmProviders });
  await expect.element(field('Address')).toBeVisible();
  return { saved, made };
}
const field = (name: string) => page.getByRole('textbox', { name });
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const unchosen = { make_active: false, activate_if_unset: false };

test('settings are saved before they are tried; a key goes out once and never comes back', async () => {
  // Taken in order: first a refusal told inside the body, then a request that fails as such. Each
  // has its own message.
  const answers: Answer[] = [{ body: { ok: false, kind: 'auth' } }, { status: 500 }];
  const { saved } = await show({ 'POST /api/settings/llm-providers/owl/test': () => answers.shift()! });
  await field('Address').fill(' https://new.example/v1 ');
  // The saved key belongs to the old address, so a new address asks for a key although `has_key`
  // is true. Typing one ends the question.
  await expect.element(page.getByText('Paste the key for this one')).toBeVisible();
  await field('API key').fill(' k3y ');
  await expect.element(page.getByText('Paste the key for this one')).not.toBeInTheDocument();
  await press('Test');
  await expect.element(page.getByRole('alert')).toHaveTextContent('The key was refused');
  await expect.element(field('API key')).toHaveValue('');
  await press('Test');
  await expect.element(page.getByRole('alert')).toHaveTextContent('The test failed');
  const server = { base_url: 'https://new.example/v1', model: 'wren-1', ...unchosen };
  // The address is trimmed, while the key goes out exactly as typed. The second body has no
  // `api_key`, because the field was emptied after the first save.
  expect(saved).toEqual([{ ...server, api_key: ' k3y ' }, server]);
});

test('a setting that is missing is marked where it belongs', async () => {
  await show({ 'POST /api/settings/llm-providers/owl/test': { body: { ok: false, kind: 'config' } } }, [
    provider('owl', { model: '' }),
  ]);
  await press('Test');
  // The answer says only `config` and names no field. The model is empty and the address is
  // filled, so the mark belongs to the model alone.
  await expect.element(field('Model')).toHaveAttribute('aria-invalid', 'true');
  await expect.element(field('Address')).not.toHaveAttribute('aria-invalid');
  await field('Model').fill('wren-1');
  await expect.element(field('Model')).not.toHaveAttribute('aria-invalid');
});

test('what the environment fixes is neither sent nor changed by the list of models', async () => {
  const { saved } = await show(
    { 'GET /api/settings/llm-providers/owl/models': { body: { ok: true, models: ['wren-2'], truncated: false } } },
    [provider('owl', { model_from_env: true, key_from_env: true, active_from_env: true })],
  );
  await press('List models');
  await expect.element(page.getByRole('button', { name: 'wren-2' })).toBeDisabled();
  await expect.element(field('API key')).toBeDisabled();
  // Listing the models saves too. Model and key are left out of the body because the environment
  // fixes them.
  expect(saved).toEqual([{ base_url: 'https://owl.example/v1', ...unchosen }]);
});

test('another provider ends the test of the first, whose answer then says nothing', async () => {
  // The answer is held back so that it can arrive after the provider has been changed.
  const { promise, resolve } = Promise.withResolvers<Answer>();
  const { made } = await show({ 'POST /api/settings/llm-providers/owl/test': () => promise });
  await press('Test');
  // Without this wait the provider could change before the test request is out, and there would be
  // no late answer to ignore.
  await expect.poll(() => made).toContain('POST /api/settings/llm-providers/owl/test');
  await page.getByRole('button', { name: 'Provider' }).click();
  await page.getByRole('option', { name: 'lark' }).click();
  await expect.element(field('Address')).toHaveValue('https://lark.example/v1');
  resolve({ body: { ok: true, model: 'wren-1', latency_ms: 5 } });
  await expect.element(page.getByRole('button', { name: 'Test', exact: true })).toBeEnabled();
  expect(page.getByText('answered in').query()).toBeNull();
});
