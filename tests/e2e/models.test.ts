import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Conditions } from '#speech/control/conditions.ts';
import { startApp, type App } from '#tests/support/app.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

const send = (app: App, path: string, body: object = {}, method = 'POST') =>
  fetch(`http://127.0.0.1:${app.port}${path}`, {
    method,
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
const order = (app: App, conditions: Partial<Conditions>) => send(app, '/control', { conditions }, 'PUT');

/** Reads, ticks and accepts what is asked for over the page. */
async function acceptTerms(page: Page) {
  const terms = page.getByRole('dialog');
  await terms.getByRole('checkbox').check();
  await terms.getByRole('button', { name: 'Accept licence', exact: true }).click();
  await terms
    .getByText(/accepted/i)
    .first()
    .waitFor();
  await terms.getByRole('button', { name: 'Close' }).click();
}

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

  // Terms: those of the engine and of its model come first, and then one press brings both.
  await button('Pocket', 'Accept licence: Pocket').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Accept', exact: true }).click();
  await acceptTerms(page);
  await button('Pocket', 'Install').click();
  await button('Pocket', 'Select').waitFor();
  await rowOf(page, 'Pocket').getByText('Installed', { exact: true }).waitFor();
  await app.quit();
}, 180_000);

test('a take that needs new terms asks for them, and the same press then speaks', async () => {
  const app = await startApp({
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: JSON.stringify({ installSeconds: 0.3 }),
    },
  });
  const page = await app.page();
  await page.getByRole('main').getByText('Choose a voice').waitFor();
  const model = 'ondrelle/chorus-small';
  const details = await fetch(`http://127.0.0.1:${app.port}/models/licenses/details/${model}`);
  const { acceptance } = (await details.json()) as { acceptance: { fingerprint: string } };
  await send(app, '/models/licenses/accept', { repo_id: model, fingerprint: acceptance.fingerprint, accepted: true });
  await send(app, '/engines/audiocpp/runtime/install');
  await send(app, '/models/install', { repo_id: model });
  const choose = () => send(app, '/engines/select', { family: 'tts', backend_id: 'audiocpp' });
  await expect.poll(async () => (await choose()).status, { timeout: 20_000 }).toBe(200);
  await order(app, { changedTerms: [model] });
  await page.reload();

  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
  await page.getByRole('textbox', { name: 'Script' }).fill('Read the terms first.');
  const generate = page.getByRole('button', { name: 'Generate' });
  await generate.click();
  await page.getByRole('dialog').waitFor();
  const complaint = page.locator('main').getByText('This model can be used once you have accepted its licence.');
  await complaint.first().waitFor();
  await acceptTerms(page);
  await expect.poll(() => complaint.count()).toBe(0);
  await generate.click();
  await page.getByRole('region', { name: 'Latest take' }).getByRole('button', { name: 'Play' }).waitFor();
  await app.quit();
}, 180_000);
