import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ModelsDirectorySettings } from '#page/features/settings/storage/models-directory-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

test('the folder moves by the host’s leave alone; a refusal is told and a cancelled choice is not', async () => {
  const authorize = vi
    .fn()
    .mockResolvedValueOnce(null)
    .mockRejectedValueOnce(new Error('This folder cannot be written to'))
    .mockResolvedValueOnce({ authorization: 'c0ffee', path: '/media/models' });
  bridgeDouble({ files: { authorizeModelsDirectory: authorize } });
  let state = {
    configured: '',
    effective: '/home/ada/models',
    default: '/home/ada/models',
    restart_required: false,
    left_behind: 0,
  };
  const sent: unknown[] = [];
  answerRequests({
    'GET /api/settings/storage/models-dir': () => ({ body: state }),
    async 'PUT /api/settings/storage/models-dir'(request) {
      sent.push(await request.json());
      state = { ...state, configured: '/media/models', restart_required: true, left_behind: 2 };
      return { body: state };
    },
  });
  await showStudio({ pages: { '/': () => null }, frame: ModelsDirectorySettings });
  const choose = page.getByRole('button', { name: 'Choose folder' });
  const reset = page.getByRole('button', { name: 'Reset' });
  await expect.element(page.getByText('/home/ada/models')).toBeVisible();
  await expect.element(reset).toBeDisabled();

  await choose.click();
  await expect.element(choose).toBeEnabled();
  expect(page.getByRole('alert').query()).toBeNull();
  await choose.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('This folder cannot be written to');
  expect(sent).toEqual([]);
  await choose.click();
  await expect.element(page.getByText('/media/models')).toBeVisible();
  await expect.element(page.getByText('Takes effect after a restart.')).toBeVisible();
  await expect.element(page.getByText(/does not have 2 models.*They stay in \/home\/ada\/models/)).toBeVisible();
  await expect.element(reset).toBeEnabled();
  expect(sent).toEqual([{ authorization: 'c0ffee' }]);

  queryClient.setQueryData(queryKeys.modelsDirectory, { ...state, restart_required: false, away: true });
  await expect.element(page.getByText(/Until then models are kept in \/home\/ada\/models/)).toBeVisible();
});
