import { delimiter, join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, test } from 'vitest';
import { startApp, type App } from '#tests/support/app.ts';

const STAND_INS = join(import.meta.dirname, '../support/agents/bin');
const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

let app: App;
let page: Page;
beforeAll(async () => {
  app = await startApp({
    env: {
      PATH: [STAND_INS, process.env['PATH']].join(delimiter),
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: '{}',
    },
  });
  page = await app.page();
});

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const dock = (name: string) => page.getByRole('region', { name });

test('an agent is asked, watched over a reload, and stopped; the next request goes on', async () => {
  await button('Ondrelle agent').click();
  const talk = dock('Ondrelle agent').getByRole('log');
  await page.keyboard.type('#hang');
  await page.keyboard.press('Enter');
  await talk.getByText('Thinking.').waitFor();
  await page.reload();
  await button('Ondrelle agent').click();
  await talk.getByText('Thinking.').waitFor();
  await button('Stop').click();
  await talk.getByText(/^Thinking\. Stop$/).waitFor();
  await page.getByRole('textbox', { name: /^Ask the agent/ }).fill('#restart');
  await page.keyboard.press('Enter');
  await talk.getByText('The speech service is ready again. Done').waitFor();
  await page.reload();
  await button('Ondrelle agent').click();
  await talk.getByText(/ready again\.\s+Done$/).waitFor();
  await button('Close').click();
});
