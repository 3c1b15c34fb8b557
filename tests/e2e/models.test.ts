/*
 * Drives the speech service through the model settings and the main page. Two means steer it:
 * hub.seconds sets the pace of downloads, and a PUT to /control changes the conditions the service
 * works under. The first test takes three rows through cancelling, a full disk and terms; the
 * second meets the terms while generating speech.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Conditions } from '#speech/control/conditions.ts';
import { DEDIRARUR } from '#shared/utils/models-and-engines.ts';
import { startApp, type App } from '#tests/support/app.ts';
import { startHub } from '#tests/support/installs.ts';
import { OTHER_MODELS, withTerms } from '#tests/support/other-models.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

/**
 * Talks to the app's port directly from the test process, not through the page. The body is JSON
 * even when nothing is given, as an empty object.
 */
const send = (app: App, path: string, body: object = {}, method = 'POST') =>
  fetch(`http://127.0.0.1:${app.port}${path}`, {
    method,
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
/**
 * Sends the conditions as one whole object, so order(app, {}) names none of those given before.
 */
const order = (app: App, conditions: Partial<Conditions>) => send(app, '/control', { conditions }, 'PUT');

/** Reads, ticks and accepts what is asked for over the page. */
async function acceptTerms(page: Page) {
  const terms = page.getByRole('dialog');
  await terms.getByRole('checkbox').check();
  await terms.getByRole('button', { name: 'Accept licence', exact: true }).click();
  // Consent counts as given only when the dialog says so; closing it earlier could overtake the
  // request.
  await terms
    .getByText(/accepted/i)
    .first()
    .waitFor();
  await terms.getByRole('button', { name: 'Close' }).click();
}

/**
 * The exact heading keeps a row from being picked because its name merely contains the one asked
 * for.
 */
const rowOf = (page: Page, name: string) =>
  page.locator('[data-slot=family-row]').filter({ has: page.getByRole('heading', { name, exact: true }) });

test('a download ends in the row that tells the truth, and each row offers what helps', async () => {
  const hub = await startHub();
  // Slow enough that the download is still running when Cancel is pressed. It is lowered to 0.5
  // before the repair, so that the rest arrives quickly.
  hub.seconds = 20;
  const app = await startApp({
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: JSON.stringify({ models: OTHER_MODELS }),
      HF_ENDPOINT: hub.url,
    },
  });
  const page = await app.page();
  await page.getByRole('main').getByText('Choose a voice').waitFor();
  await page.evaluate(() => (location.hash = '#/settings/models/tts'));
  const button = (row: string, name: string) => rowOf(page, row).getByRole('button', { name, exact: true });

  // Cancelled: what has arrived stays, and only the rest is fetched.
  await button('Plain', 'Download').click();
  // The first digit must not be 0, so something has arrived before the download is cancelled.
  await rowOf(page, 'Plain')
    .getByText(/Downloading: [1-9]/)
    .waitFor();
  await button('Plain', 'Cancel').click();
  await rowOf(page, 'Plain').getByText('Download not finished').waitFor();
  hub.seconds = 0.5;
  await button('Plain', 'Repair').click();
  await rowOf(page, 'Plain').getByText('Installed', { exact: true }).waitFor();

  // No room: the same button works once there is some.
  await order(app, { diskFreeGb: 0.5 });
  await button('Unreviewed', 'Download').click();
  // The click on the failure opens its reason, which is looked for next.
  await rowOf(page, 'Unreviewed').getByText('Download failed').click();
  await rowOf(page, 'Unreviewed')
    .getByText(/The disk is full/)
    .waitFor();
  // count() does not wait, so this is asked only after the failure is on the page.
  expect(await rowOf(page, 'Unreviewed').getByText('Installed', { exact: true }).count()).toBe(0);
  // Lifts the shortage before Retry; otherwise the same download would meet a full disk again.
  await order(app, {});
  await button('Unreviewed', 'Retry').click();
  await rowOf(page, 'Unreviewed').getByText('Installed', { exact: true }).waitFor();

  // Terms come first, and then the download goes on by itself.
  await button('Consent', 'Download').click();
  // Here the dialog is left alone after consent, unlike in acceptTerms, and the row must reach
  // Installed without a second press on Download.
  await page.getByRole('dialog').getByRole('checkbox').check();
  await page.getByRole('dialog').getByRole('button', { name: 'Accept licence', exact: true }).click();
  await rowOf(page, 'Consent').getByText('Installed', { exact: true }).waitFor();
  await app.quit();
});

test('a take that needs new terms asks for them, and the same press then speaks', async () => {
  const app = await startApp({
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: JSON.stringify({ models: [withTerms(DEDIRARUR)] }),
    },
  });
  const page = await app.page();
  await page.getByRole('main').getByText('Choose a voice').waitFor();

  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
  await page.getByRole('textbox', { name: 'Script' }).fill('Read the terms first.');
  const generate = page.getByRole('button', { name: 'Generate' });
  await generate.click();
  await page.getByRole('dialog').waitFor();
  // The locator is looked up anew at each use, so it serves both to wait for the complaint and,
  // further down, to see it gone.
  const complaint = page.locator('main').getByText('This model can be used once you have accepted its licence.');
  await complaint.first().waitFor();
  await acceptTerms(page);
  // Generate is clicked again only when no complaint is left, so the Play button below belongs to
  // a take made after consent.
  await expect.poll(() => complaint.count()).toBe(0);
  await generate.click();
  await page.getByRole('region', { name: 'Latest take' }).getByRole('button', { name: 'Play' }).waitFor();
  await app.quit();
});
