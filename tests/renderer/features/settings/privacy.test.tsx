import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { HistoryRetention } from '#page/features/settings/privacy/history-retention.tsx';
import { PrivacySettings } from '#page/features/settings/privacy/privacy-settings.tsx';
import { translatorPrivacy } from '#page/features/settings/privacy/translator-privacy.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import type { LlmProviderCatalogue } from '#shared/wire/language-models.ts';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

test('takes are removed only after a question, and more of them are kept at once', async () => {
  const sent: unknown[] = [];
  const takes = Array.from({ length: 60 }, (_, at) => ({ id: String(at), text: 'x', starred: at === 59 }));
  answerRequests({
    'GET /history': { body: takes },
    'GET /api/settings/history-retention': { body: { cap: 100, default: 0 } },
    async 'PUT /api/settings/history-retention'(request) {
      const wish = (await request.json()) as { cap: number };
      sent.push(wish.cap);
      return { body: { ...wish, default: 0 } };
    },
  });
  await showStudio({ pages: { '/': () => null }, frame: HistoryRetention });
  const field = page.getByRole('spinbutton', { name: 'Takes to keep' });
  const save = page.getByRole('button', { name: 'Save' });
  const confirm = page.getByRole('button', { name: 'Confirm' });
  await expect.element(field).toHaveValue(100);
  for (const wrong of ['12.5', '-1', '100001', '', '100']) {
    await field.fill(wrong);
    await expect.element(save).toBeDisabled();
  }
  const cases: [cap: string, asks?: string][] = [
    ['50', '10 takes are deleted now'],
    ['80'],
    ['1', '58 takes are deleted now'],
    ['0'],
    ['500', 'When there are more takes than this'],
  ];
  for (const [cap, asks] of cases) {
    await field.fill(cap);
    await userEvent.keyboard('{Enter}');
    if (asks) {
      expect(sent).toEqual([]);
      await expect.element(page.getByRole('group', { name: asks })).toBeVisible();
      await confirm.click();
    }
    await expect.element(page.getByText('Saved')).toBeVisible();
    await expect.element(field).toHaveFocus();
    expect(sent.splice(0), cap).toEqual([Number(cap)]);
  }
});

test('a language model is online where its server is, and goes by its own name', () => {
  const through = (transport: string, base_url: string) => {
    const provider = { id: 'one', display_name: 'Hosted models', transport, base_url, local: true };
    return translatorPrivacy('openai', { providers: [provider], active: 'one' } as unknown as LlmProviderCatalogue);
  };
  expect(through('http', 'http://127.0.0.1:11434/v1').kind).toBe('offline');
  expect(through('http', 'https://models.invalid/v1')).toEqual({ kind: 'online', provider: 'Hosted models' });
  expect(through('cli', '').kind).toBe('online');
  expect(translatorPrivacy('openai').kind).toBe('unknown');
});

test('what the backend can’t do has no switch, and a switch that fails stays as it was', async () => {
  let watermark = { audioseal_available: false, invisible_enabled: true };
  const table = {
    'GET /system/info': { body: { translate_provider: 'deepl' } },
    'GET /watermark/status': () => ({ body: watermark }),
    'GET /api/settings/analytics': { body: { available: true, opted_in: false, prompted: true } },
    'POST /watermark/settings': { status: 500 },
    'PUT /api/settings/analytics': { body: {} },
  };
  answerRequests(table);
  await showStudio({ pages: { '/': () => null }, frame: () => <PrivacySettings /> });
  await expect.element(page.getByText('Online: deepl')).toBeVisible();
  const usage = page.getByRole('switch', { name: 'Help improve Ondrelle' });
  await expect.element(usage).not.toBeChecked();
  await usage.click();
  await expect.element(usage).toBeChecked();
  const mark = page.getByRole('switch', { name: 'Inaudible watermark' });
  await expect.element(mark).not.toBeInTheDocument();

  watermark = { ...watermark, audioseal_available: true };
  await queryClient.invalidateQueries();
  await mark.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(mark).toBeChecked();
});
