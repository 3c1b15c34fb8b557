import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Conditions } from '#speech/control/conditions.ts';
import { startApp, type App } from '#tests/support/app.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

const order = (app: App, conditions: Partial<Conditions>) =>
  fetch(`http://127.0.0.1:${app.port}/control`, {
    method: 'PUT',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ conditions }),
  });

const rowOf = (page: Page, name: string) =>
  page.locator('[data-slot=family-row]').filter({ has: page.getByRole('heading', { name, exact: true }) });

test('a download ends in the row that tells the truth, and each row offers what helps', async () => {
  const app = await startApp({
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: JSON.stringify({ installSeconds: 20 }),
    },
  });
  const page = await app.page();
  await page.getByRole('main').getByText('Choose a voice').waitFor();
  await page.evaluate(() => (location.hash = '#/settings/models/tts'));
  const button = (row: string, name: string) => rowOf(page, row).getByRole('button', { name, exact: true });

  // Cancelled: what has arrived stays, and only the rest is fetched.
  await button('Stage', 'Download').click();
  await rowOf(page, 'Stage')
    .getByText(/Downloading: [1-9]/)
    .waitFor();
  await button('Stage', 'Cancel').click();
  await rowOf(page, 'Stage').getByText('Download not finished').waitFor();
  await order(app, { installSeconds: 0.5 });
  await button('Stage', 'Repair').click();
  await rowOf(page, 'Stage').getByText('Installed', { exact: true }).waitFor();

  // No room: the same button works once there is some.
  await order(app, { installSeconds: 0.5, diskFreeGb: 0.5 });
  await button('Moods', 'Download').click();
  await rowOf(page, 'Moods').getByText('Download failed').click();
  await rowOf(page, 'Moods')
    .getByText(/The disk is full/)
    .waitFor();
  expect(await rowOf(page, 'Moods').getByText('Installed', { exact: true }).count()).toBe(0);
  await order(app, { installSeconds: 0.5 });
  await button('Moods', 'Retry').click();
  await rowOf(page, 'Moods').getByText('Installed', { exact: true }).waitFor();

  // Terms: asked for once, and then the same press works.
  await button('Pocket', 'Download').click();
  const terms = page.getByRole('dialog');
  await terms.getByRole('checkbox').check();
  await terms.getByRole('button', { name: 'Accept licence', exact: true }).click();
  await terms.getByRole('button', { name: 'Close' }).click();
  await button('Pocket', 'Download').click();
  await rowOf(page, 'Pocket').getByText('Installed', { exact: true }).waitFor();
  await app.quit();
}, 180_000);
