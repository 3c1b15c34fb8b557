import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MirrorSettings } from '#page/features/settings/network/mirror-settings.tsx';
import { NetworkSettings } from '#page/features/settings/network/network-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const save = page.getByRole('button', { name: 'Save' });

test('the proxy goes into every spelling; its password shows as dots that stand for it', async () => {
  let proxy = 'http://ada:s3:cr@et@old.example:3128';
  const written: [string, string][] = [];
  answerRequests({
    'GET /system/info': () => ({ body: { proxy_url: proxy } }),
    async 'POST /system/set-env'(request) {
      const { key, value } = (await request.json()) as { key: string; value: string };
      written.push([key, value]);
      proxy = value;
      return { body: {} };
    },
  });
  await showStudio({ pages: { '/': () => null }, frame: NetworkSettings });
  const field = page.getByRole('textbox', { name: 'Proxy' });
  await expect.element(field).toHaveValue('http://ada:••••••••@old.example:3128');
  expect(document.body.innerHTML).not.toContain('s3:cr');
  await expect.element(save).toBeDisabled();

  await field.fill('http://ada:••••••••@new.example:3128');
  await expect.element(page.getByText('Type the password for this one')).toBeVisible();
  await expect.element(save).toBeDisabled();
  await field.fill('  http://bea:••••••••@old.example:3128 ');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Proxy saved')).toBeVisible();
  const keys = ['HTTP_PROXY', 'HTTPS_PROXY', 'ALL_PROXY', 'http_proxy', 'https_proxy', 'all_proxy'];
  expect(written.splice(0)).toEqual(keys.map((key) => [key, 'http://bea:s3:cr@et@old.example:3128']));
  await expect.element(field).toHaveValue('http://bea:••••••••@old.example:3128');

  await page.getByRole('button', { name: 'Remove proxy' }).click();
  await expect.element(page.getByText('Proxy removed')).toBeVisible();
  expect(written).toEqual(keys.map((key) => [key, '']));
});

test('a mirror counts as chosen whatever its slash; what cannot be saved leaves the choice as it was', async () => {
  const mirror = {
    mode: 'manual',
    configured: 'https://mirror.example/',
    presets: [
      { label: 'Official', url: '' },
      { label: 'Near', url: 'https://mirror.example' },
    ],
    restart_required: false,
  };
  const answers: Answer[] = [{ status: 500 }, { body: { ...mirror, mode: 'auto', configured: '' } }];
  const asked: unknown[] = [];
  answerRequests({
    'GET /api/settings/hf-mirror': { body: mirror },
    async 'PUT /api/settings/hf-mirror'(request) {
      asked.push(await request.json());
      return answers.shift()!;
    },
  });
  await showStudio({ pages: { '/': () => null }, frame: MirrorSettings });
  const near = page.getByRole('radio', { name: 'Near' });
  const auto = page.getByRole('radio', { name: 'Auto' });
  await expect.element(near).toBeChecked();

  await auto.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(near).toBeChecked();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await auto.click();
  await expect.element(auto).toBeChecked();
  expect(asked).toEqual([
    { url: '', mode: 'auto' },
    { url: '', mode: 'auto' },
  ]);
  await expect.element(page.getByText('Mirror saved')).toBeVisible();

  await page.getByRole('textbox').fill('https://ada:secret@mirror.example');
  await expect.element(page.getByText('can’t hold a user name or a password')).toBeVisible();
  await expect.element(save).toBeDisabled();
});
