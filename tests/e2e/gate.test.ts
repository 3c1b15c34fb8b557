import { createServer } from 'node:net';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { freePort, startApp, type App } from '#tests/support/app.ts';
import { processesWith } from '#tests/support/processes.ts';
import { startSpeech } from '#tests/support/speech.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const WORDS = 'Not saved anywhere yet.';

const start = (conditions: object, env: Record<string, string> = {}) =>
  startApp({
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: JSON.stringify(conditions),
      ...env,
    },
  });
const speech = (app: App) => processesWith(app.folders.root).find(({ command }) => command.includes(SPEECH))!;

const headline = (page: Page, text: RegExp) =>
  page.getByRole('heading', { level: 1, name: text }).waitFor({ timeout: 40_000 });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const script = (page: Page) => page.getByRole('textbox', { name: 'Script' });

test('a backend that ends at its start says why, and can be tried again until it stays', async () => {
  const app = await start({ startExit: 3, startOutput: ['The voices could not be read'] });
  const page = await app.page();
  await headline(page, /could not start|stopped unexpectedly/);
  await button(page, 'More fixes').click();
  await page.getByText('The voices could not be read').first().waitFor();
  await button(page, 'Retry').click();
  await page.getByText('×2').waitFor();
});

test('a missing program and a taken port are told apart', async () => {
  const missing = await start({}, { KESTRANE_BACKEND_CMD: '["/nowhere/speech"]' });
  await headline(await missing.page(), /could not start/);

  const port = await freePort();
  const other = createServer((socket) => socket.end('HTTP/1.1 200 OK\r\n\r\nsomething else')).listen(port, '127.0.0.1');
  const taken = await start({}, { KESTRANE_PORT: String(port) });
  const page = await taken.page();
  await headline(page, new RegExp(`Port ${port} is in use`));
  other.close();
  await button(page, 'Retry').click();
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).waitFor();
});

test('what was being written outlasts the backend', async () => {
  const app = await start({});
  const page = await app.page();
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
  await script(page).fill(WORDS);

  process.kill(speech(app).pid, 'SIGSEGV');
  await headline(page, /stopped unexpectedly/);
  expect(await script(page).isVisible()).toBe(false);
  await button(page, 'More fixes').click();
  await page.getByRole('button', { name: 'Last crash' }).click();
  await page.getByText('SIGSEGV', { exact: true }).waitFor();
  await button(page, 'Retry').click();
  await script(page).waitFor();
  expect(await script(page).inputValue()).toBe(WORDS);
});

test('a backend on another computer asks for its key once more after a restart', async () => {
  const remote = await startSpeech({ conditions: { masterKey: 'open sesame' } });
  const first = await startApp();
  const answer = await (
    await first.page()
  ).evaluate((url) => window.ondrelle.backend.useRemote({ url, apiKey: 'open sesame' }), remote.url);
  expect(answer).toMatchObject({ ok: true, authenticated: true });
  await first.quit();

  const second = await startApp({ after: first });
  const page = await second.page();
  await headline(page, /asks for an API key/);
  const [address, key] = [page.getByRole('textbox', { name: 'Address' }), page.getByLabel('API key').last()];
  await expect.poll(() => address.inputValue()).toBe(remote.url);
  await key.fill('wrong');
  await button(page, 'Use this backend').click();
  await page.getByText(/refused \(HTTP 40[13]\)/).waitFor();
  expect(await key.inputValue()).toBe('');
  await key.fill('open sesame');
  await button(page, 'Use this backend').click();
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).waitFor();
});
