import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { build, type Rolldown } from 'vite';
import { beforeAll, expect, test } from 'vitest';
import { startApp, until, type App } from '#tests/support/app.ts';

interface SavedState {
  startPersistence(role: 'main'): void;
  queueJsonWrite(key: string, value: () => unknown): void;
  useAppStore: {
    getState(): { script: string; setScript(script: string): void };
    persist: { hasHydrated(): boolean };
  };
}
declare const savedState: SavedState;

const env = { ONDRELLE_SKIP_BACKEND: '1' };

/** No page of the application hands these means out, so the test brings them along. */
let script: string;
beforeAll(async () => {
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      write: false,
      lib: {
        entry: join(import.meta.dirname, '../support/page/saved-state.ts'),
        formats: ['iife'],
        name: 'savedState',
      },
    },
    define: { 'process.env.NODE_ENV': '"production"' },
  });
  script = (built as Rolldown.RolldownOutput[])[0]!.output[0].code;
});

async function open(app: App): Promise<Page> {
  const page = await app.page();
  const session = await page.context().newCDPSession(page);
  const { exceptionDetails } = await session.send('Runtime.evaluate', { expression: script });
  expect(exceptionDetails).toBeUndefined();
  await page.evaluate(() => savedState.startPersistence('main'));
  await until('the stored state', () => page.evaluate(() => savedState.useAppStore.persist.hasHydrated()));
  return page;
}

const write = (page: Page, words: string) =>
  page.evaluate((text) => {
    savedState.queueJsonWrite('record', () => text);
    savedState.useAppStore.getState().setScript(text);
  }, words);
const read = (page: Page) =>
  page.evaluate(() => [localStorage.getItem('record'), savedState.useAppStore.getState().script]);

test.each<[how: string, end: (app: App, page: Page) => Promise<unknown>]>([
  ['the window is closed', (_, page) => page.evaluate(() => window.ondrelle.window.close())],
  ['the application quits', async ({ host }) => host.kill('SIGTERM')],
  [
    'the host is killed one second later',
    async ({ host }) => {
      await new Promise((resolve) => setTimeout(resolve, 1000));
      host.kill('SIGKILL');
    },
  ],
])('what was written is there again after %s', async (how, end) => {
  const app = await startApp({ env });
  const page = await open(app);
  await write(page, how);
  await end(app, page);
  await app.ended;
  await app.gone();
  const next = await startApp({ env, after: app });
  expect(await read(await open(next))).toEqual([JSON.stringify(how), how]);
  await next.quit();
});

test('a full storage is reported once and loses nothing; two windows follow each other’s settings', async () => {
  const app = await startApp({ env });
  const page = await open(app);
  const warnings: string[] = [];
  page.on('console', (message) => message.type() === 'warning' && warnings.push(message.text()));
  const record = () => page.evaluate(() => localStorage.getItem('record'));

  await page.evaluate(() => savedState.queueJsonWrite('record', () => 'first'));
  await until('the first record', async () => (await record()) === '"first"');
  await page.evaluate(() => {
    for (let size = 1 << 18, piece = 0; size >= 1;) {
      try {
        localStorage.setItem(`filler ${piece}`, 'x'.repeat(size));
        piece++;
      } catch {
        // A smaller piece may still fit.
        size >>= 1;
      }
    }
  });
  for (const words of ['longer than the first', 'and longer than the second'])
    await page.evaluate(async (text) => {
      savedState.queueJsonWrite('record', () => text);
      await new Promise((resolve) => setTimeout(resolve, 400));
    }, words);
  expect([await record(), warnings]).toEqual([
    '"first"',
    ['[persistence] write failed for record (QuotaExceededError)'],
  ]);
  await page.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.startsWith('filler')) localStorage.removeItem(key);
    dispatchEvent(new Event('pagehide'));
  });
  expect(await record()).toBe('"and longer than the second"');

  const second = await page.context().newPage();
  await second.goto(page.url());
  await second.waitForSelector('#root > *');
  const look = (one: Page) =>
    one.evaluate(() => [document.documentElement.style.fontSize, document.documentElement.dir]);
  await second.keyboard.press('Control+Equal');
  await until('the larger scale', async () => (await look(page))[0] === '110%');
  await page.evaluate(() => localStorage.setItem('ondrelle.locale', 'ar'));
  await until('the other direction', async () => (await look(second))[1] === 'rtl');
  await second.close();
  await app.quit();
});
