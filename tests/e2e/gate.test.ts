/*
 * Puts the page through the ways a speech backend can be out of reach: it ends at its start, its
 * program is missing, its port is taken, it crashes, or it runs elsewhere and refuses the key.
 * Each test brings about one such state, waits for the headline that names it, and then takes a
 * way out through the page. Most start the built speech service through one helper, whose
 * conditions tell the service how to behave; the remote one runs a service of its own beside the
 * application.
 */
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startApp, until, type App } from '#tests/support/app.ts';
import { freePort } from '#tests/support/free-port.ts';
import { pressLast } from '#tests/support/last-press.ts';
import { processesWith } from '#tests/support/processes.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const WORDS = 'Not saved anywhere yet.';

/**
 * The env of a test is spread last, so it may replace the command or the conditions as well as add
 * to them.
 */
const start = (conditions: object, env: Record<string, string> = {}) =>
  startApp({
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: JSON.stringify(conditions),
      ...env,
    },
  });
/**
 * Looks only among the processes that belong to this application's folder, so a service of another
 * test is not hit. The service has to be running when this is called, or the result is undefined
 * in spite of its type.
 */
const speech = (app: App) => processesWith(app.folders.root).find(({ command }) => command.includes(SPEECH))!;

const headline = (page: Page, text: RegExp) =>
  page.getByRole('heading', { level: 1, name: text }).waitFor({ timeout: 40_000 });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const script = (page: Page) => page.getByRole('textbox', { name: 'Script' });

test('a backend that ends at its start says why, to whoever is asked for help too, and can be tried again until it stays', async () => {
  const conditions = { startExit: 3, startOutput: ['The voices could not be read'] };
  const app = await start(conditions, { ONDRELLE_TAKEN_BACK: '9.1.0 No room to unpack it' });
  const page = await app.page();
  await headline(page, /could not start|stopped unexpectedly/);
  await button(page, 'More fixes').click();
  await page.getByText('The voices could not be read').first().waitFor();
  await button(page, 'Retry').click();
  // The second start fails like the first, and the page counts the repeat instead of listing it
  // twice.
  await page.getByText('×2').waitFor();

  const saved = join(app.folders.root, 'saved.txt');
  await app.answerDialogs(saved);
  await button(page, 'Save diagnostics').click();
  // Until the file is there it reads as empty, which just polls again. [^] also matches line
  // breaks, so the two messages may be far apart, but the backend's has to come first.
  await expect
    .poll(() => readFile(saved, 'utf8').catch(() => ''))
    .toMatch(/The voices could not be read[^]*No room to unpack it/);
});

test('a missing program and a taken port are told apart, and whoever gives up can delete their data', async () => {
  const missing = await startApp({
    env: { KESTRANE_DATA_DIR: undefined, KESTRANE_BACKEND_CMD: '["/nowhere/speech"]' },
  });
  const left = await missing.page();
  await headline(left, /could not start/);
  await button(left, 'More fixes').click();
  await button(left, 'Settings').click();
  await left.getByRole('link', { name: 'Storage' }).click();
  await button(left, 'Delete all data').click();
  await left.getByRole('dialog').getByRole('textbox').fill('delete');
  await pressLast(left.getByRole('dialog').getByRole('button', { name: /^Delete/ }));
  // The deletion also ends the application. Its folder may outlast the process a little, so that
  // is waited for separately.
  expect(await missing.ended).toBe(0);
  await until('the cleanup', () => !existsSync(missing.folders.userData));

  const port = await freePort();
  // Whatever connects gets a proper HTTP answer, but not one of the speech service. A port that
  // answers must therefore not be mistaken for a backend that is ready.
  const other = createServer((socket) => socket.end('HTTP/1.1 200 OK\r\n\r\nsomething else')).listen(port, '127.0.0.1');
  const taken = await start({}, { KESTRANE_PORT: String(port) });
  const page = await taken.page();
  await headline(page, new RegExp(`Port ${port} is in use`));
  // The port has to be free before the retry, which otherwise would meet the same server again.
  other.close();
  await button(page, 'Retry').click();
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).waitFor();
});

test('what was being written outlasts the backend', async () => {
  const app = await start({});
  const page = await app.page();
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
  await script(page).fill(WORDS);

  // Ends the service from outside with a signal, so the page must name the signal rather than an
  // exit code.
  process.kill(speech(app).pid, 'SIGSEGV');
  await headline(page, /stopped unexpectedly/);
  expect(await script(page).isVisible()).toBe(false);
  await button(page, 'More fixes').click();
  await page.getByRole('button', { name: 'Last crash' }).click();
  await page.getByText('SIGSEGV', { exact: true }).waitFor();
  await button(page, 'Retry').click();
  await script(page).waitFor();
  // The text was never saved by a button, and the editor was hidden meanwhile, yet it is there
  // again word for word.
  expect(await script(page).inputValue()).toBe(WORDS);
});

test('a backend on another computer wants its key again after a restart, serves like one here, and can be left', async () => {
  const remote = await startSpeech({ conditions: { masterKey: 'open sesame' } });
  const first = await startApp();
  const answer = await (
    await first.page()
  ).evaluate((url) => window.ondrelle.backend.useRemote({ url, apiKey: 'open sesame' }), remote.url);
  expect(answer).toMatchObject({ ok: true, authenticated: true });
  await first.quit();

  const second = await startApp({ after: first });
  const page = await second.page();
  // The new start still knows the address but not the key, so it has to ask.
  await headline(page, /asks for an API key/);
  const [address, key] = [page.getByRole('textbox', { name: 'Address' }), page.getByLabel('API key').last()];
  await expect.poll(() => address.inputValue()).toBe(remote.url);
  await key.fill('wrong');
  await button(page, 'Use this backend').click();
  await page.getByText(/refused \(HTTP 40[13]\)/).waitFor();
  // A refused key is cleared from its field, while the address stays.
  expect(await key.inputValue()).toBe('');
  await key.fill('open sesame');
  await button(page, 'Use this backend').click();
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).waitFor();

  // What changes over there is told through a socket, which needs a ticket.
  const library = page.getByRole('complementary', { name: 'Voice', exact: true });
  await library.getByText('Recent takes').click();
  await library.getByText('No takes here yet').waitFor();
  const signIn = { method: 'POST', headers: { authorization: 'Bearer open sesame' } };
  // The take is made with direct requests to the remote service, past the page, so the library can
  // only show it if the service tells of it. The key is first exchanged for a token, which the
  // request then carries.
  const { token } = await remote.json<{ token: string }>('/api/auth/session', signIn);
  const body = formOf({ text: 'Spoken over there.' });
  await remote.fetch('/generate', { method: 'POST', headers: { authorization: `Bearer ${token}` }, body });
  await library.getByText('Spoken over there.').waitFor();

  const kept = await readFile(join(second.folders.userData, 'remote-backend.json'), 'utf8');
  // toEqual allows no further field, so this also proves that the key was not written beside the
  // address.
  expect(JSON.parse(kept)).toEqual({ url: remote.url });
  await page.evaluate(() => (location.hash = '#/settings/sharing'));
  await button(page, 'Use this computer again').click();
  await until('the backend of this computer', () => /stage=ready managed=true/.test(second.output()));
  await page.evaluate(() => (location.hash = '#/clone'));
  // The same list is empty again: the take from the other computer does not belong to this one.
  await library.getByText('No takes here yet').waitFor();
});
