/*
 * Covers the catalogue of integrations and the page of each one, from search to the recipe or file
 * that sets a tool up. `show` mounts the list, the detail page and the voice settings together, so
 * that links between them really navigate. The bridge double supplies the backend's address and
 * can push a new one while a page is open.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { IntegrationPage } from '#page/features/integrations/detail/integration-page.tsx';
import { IntegrationsPage } from '#page/features/integrations/integrations-page.tsx';
import { ClientVoiceSettings } from '#page/features/settings/mcp/client-voice-settings.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

const status = (baseUrl: string) => ({ stage: 'ready', baseUrl, port: 3900, logTail: [] }) as never;
const saveData = vi.fn(async () => ({ canceled: false, path: '/home/ada/n8n.json' }));
/**
 * Made anew before each test, and kept so that a test can push backend events into the page
 * already shown.
 */
let host: ReturnType<typeof bridgeDouble>;

beforeEach(() => {
  queryClient.clear();
  answerRequests({});
  host = bridgeDouble({
    backend: { getStatus: async () => status('http://127.0.0.1:3900') },
    files: { saveData },
  });
});
afterEach(() => vi.unstubAllGlobals());

const show = () =>
  showStudio({
    pages: {
      '/integrations': IntegrationsPage,
      '/integrations/$slug': IntegrationPage,
      '/settings/sharing': ClientVoiceSettings,
    },
  });
/**
 * Reads the titles from the last list on the page. It is a function because `expect.poll` has to
 * call it again until the filtered list has settled.
 */
const cards = () =>
  page
    .getByRole('list')
    .last()
    .getByRole('heading')
    .elements()
    .map((heading) => heading.textContent);

test('integrations are found by what they can do, by their place and by category', async () => {
  await show();
  const search = page.getByRole('searchbox');
  // Spaces, capitals and the closing slash must not matter: this still finds the one entry that
  // deals with GitHub.
  await search.fill(' GitHub.com/ ');
  await expect.poll(cards).toEqual(['Codex CLI']);
  await search.fill(tr('integrationCatalog.capability.workflow').toUpperCase());
  await expect.poll(cards).toEqual(['n8n']);
  // Zapier has a slug of its own, yet the search doesn't offer it.
  await search.fill('zapier');
  await expect.element(page.getByText(tr('common.no_matches'))).toBeVisible();
  // A lone space counts as no search, so the category filter below works on the full list.
  await search.fill(' ');
  const agents = page.getByRole('button', { name: tr('integrationCatalog.category.agents'), exact: true });
  await agents.click();
  await expect.poll(cards).toEqual(['OpenAI Agents', 'Claude Code', 'Cursor', 'Codex CLI']);
  // A second click lifts the filter; more than the four agents shows that the others are back.
  await agents.click();
  await expect.poll(() => cards().length).toBeGreaterThan(4);
});

test('a recipe follows the backend to its new address', async () => {
  await show();
  await page.getByRole('link', { name: 'Claude Code' }).click();
  const recipe = page.getByRole('figure');
  await expect.element(recipe).toHaveTextContent('http://127.0.0.1:3900/mcp/');
  host.push('backend:status', status('https://studio.example'));
  await expect.element(recipe).toHaveTextContent('https://studio.example/mcp/');
  // Single quotes keep `${...}` as literal text: the recipe names the variable and doesn't contain
  // a key.
  await expect.element(recipe).toHaveTextContent('Bearer ${KESTRANE_API_KEY}');
  // Without an address there is nothing to build a recipe from, so the page has to say so and not
  // show a broken one.
  host.push('backend:status', status(''));
  await expect.element(page.getByText(tr('integrationCatalog.setupUnavailable'))).toBeVisible();
});

test('a tool that is to get its own voice is already named where that is chosen', async () => {
  await show();
  await page.getByRole('link', { name: 'Claude Code' }).click();
  await page.getByText(tr('integrationCatalog.voiceBindings')).click();
  // The link hands the tool's id over to the settings page, which fills it in.
  await expect.element(page.getByRole('textbox', { name: tr('settings.mcp_client_id') })).toHaveValue('claude-code');
});

test('a workflow is saved as the file that its program imports', async () => {
  const { router } = await show();
  await router.navigate({ to: '/integrations/n8n' });
  await page.getByRole('button', { name: tr('clone.download') }).click();
  await expect.element(page.getByText(tr('common.saved'), { exact: true })).toBeVisible();
  expect(saveData).toHaveBeenCalledWith(expect.objectContaining({ suggestedName: 'ondrelle-n8n.json' }));

  // Known, but nothing that Ondrelle can set up.
  await router.navigate({ to: '/integrations/zapier' });
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent(tr('integrationCatalog.title'));
  await page.getByRole('link', { name: tr('common.back') }).click();
  await expect.element(page.getByRole('searchbox')).toBeVisible();
});
