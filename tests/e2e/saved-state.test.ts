/*
 * Writes something in a running application, ends or disturbs it, and checks what is still there,
 * mostly in a second start that is given the first through `after`. Some tests load a script into
 * the page and call the storage functions directly, others work the studio as a person would.
 * Failures of the disk are imitated in the page by replacing IndexedDB methods, or made for real
 * by renaming the settings folder and changing bytes in the database. An application has to be
 * fully gone before the next one starts or its files are touched.
 */
import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startApp, until, type App } from '#tests/support/app.ts';
import { pressLast } from '#tests/support/last-press.ts';
import { buildPageScript } from '#tests/support/page-script.ts';
import { processesWith } from '#tests/support/processes.ts';
import { secondLater } from '#tests/support/second-later.ts';

/**
 * The part of the page script that the tests call. It exists inside the page alone, so
 * `savedState` may be used in functions passed to `evaluate` and nowhere else.
 */
interface SavedState {
  localStore: Pick<Storage, 'getItem'>;
  playBackLocalStore(): Promise<void>;
  startPersistence(role: 'main'): void;
  queueJsonWrite(key: string, value: () => unknown): void;
  useAppStore: {
    getState(): { whatsNewSeenVersion: string | null };
    setState(change: { whatsNewSeenVersion: string }): void;
    persist: { rehydrate(): Promise<void> | void };
  };
}
declare const savedState: SavedState;

const env = { ONDRELLE_SKIP_BACKEND: '1' };

/**
 * Built once for the file, then run in each page that `open` prepares, since a new page doesn't
 * have the global yet.
 */
let run: (page: Page) => Promise<void>;
beforeAll(async () => {
  run = await buildPageScript('saved-state.ts', 'savedState');
});

/**
 * The order counts: the script defines `savedState`, the journal is played back, and the store is
 * rehydrated last, so that it reads what the playback put in place.
 */
async function open(app: App): Promise<Page> {
  const page = await app.page();
  await run(page);
  // As the studio does before it reads: what local storage has no room for lies in the database.
  await page.evaluate(() => savedState.playBackLocalStore());
  await page.evaluate(() => savedState.startPersistence('main'));
  await page.evaluate(() => savedState.useAppStore.persist.rehydrate());
  return page;
}

/**
 * Puts the same words on two ways to the disk, the queued JSON write and the app store. It returns
 * without waiting for either to be saved, so the tests decide how soon the end follows.
 */
const write = (page: Page, words: string) =>
  page.evaluate((text) => {
    savedState.queueJsonWrite('ondrelle.design.v1', () => text);
    savedState.useAppStore.setState({ whatsNewSeenVersion: text });
  }, words);
/**
 * The first value is the raw stored JSON, the second the plain string from the store. For the word
 * abc that is "abc" with its quotes, and abc without them, hence the `JSON.stringify` in the
 * expectations.
 */
const read = (page: Page) =>
  page.evaluate(() => [
    savedState.localStore.getItem('ondrelle.design.v1'),
    savedState.useAppStore.getState().whatsNewSeenVersion,
  ]);

test.each<[how: string, end: (app: App, page: Page) => Promise<unknown>]>([
  ['the window is closed', (_, page) => page.evaluate(() => window.ondrelle.window.close())],
  ['the application quits', async ({ host }) => host.kill('SIGTERM')],
  [
    'the host is killed one second later',
    async ({ host }, page) => {
      await secondLater(page);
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

/** As a person has it: a voice is chosen and a script written in the studio itself. */
const withSpeech = {
  KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, join(import.meta.dirname, '../../dist/speech/index.js')]),
};
const scriptOf = (page: Page) => page.getByRole('textbox', { name: 'Script' });
const chooseVoice = (page: Page) =>
  page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
const chosenVoice = (page: Page) => page.getByRole('button', { name: 'Change voice: Demo voice' });

/** How often something is killed. The more, the surer. */
const KILLS = Number(process.env['ONDRELLE_KILLS'] ?? 3);

test(
  `the voice is kept and of the script a second at most is lost when the browser, the host or the page is killed (${KILLS} times)`,
  async () => {
    const lost: string[] = [];
    for (let round = 0; round < KILLS; round++) {
      const app = await startApp({ env: withSpeech });
      const page = await app.page();
      await chooseVoice(page);
      await scriptOf(page).click();
      const began = Date.now();
      // Between one and four seconds, so the kill meets the saving at a different point each time.
      const typeFor = 1000 + Math.random() * 3000;
      // The script is made of the times at which it was typed, each followed by a space. What
      // survives therefore tells by itself how old it is.
      while (Date.now() < began + typeFor) await page.keyboard.type(`${Date.now()} `);

      // Rounds 0, 1 and 2 take the browser, the host and the page, and round 3 begins again with
      // the browser. Three rounds hit each once.
      const victim = ['browser', 'host', 'page'][round % 3]!;
      // The browser is told from those of other applications by its parent, the host. The
      // renderers are found by this application's folder in their command line, and there may be
      // several.
      const browser = processesWith('--remote-debugging-pipe').find(({ parent }) => parent === app.host.pid)!;
      const renderers = processesWith(app.folders.root).filter(({ command }) => command.includes('--type=renderer'));
      const pids = { browser: [browser.pid], host: [app.host.pid!], page: renderers.map(({ pid }) => pid) }[victim]!;
      // Taken before the signals go out, so the time they need isn't counted as lost work.
      const killed = Date.now();
      for (const pid of pids) process.kill(pid, 'SIGKILL');
      // A window whose browser was killed would come back.
      if (victim !== 'host') app.host.kill('SIGTERM');
      await app.ended;
      await app.gone();

      const next = await startApp({ env: withSpeech, after: app });
      const after = await next.page();
      await chosenVoice(after).waitFor();
      // The last piece is dropped, as it is either a number cut short or the empty rest after a
      // final space. Began at 5000, '5200 5900 61' gives 5900, and a kill at 6500 means 600 ms
      // lost. An empty script falls back to `began`, so everything typed counts as lost.
      const last = Math.max(began, ...(await scriptOf(after).inputValue()).split(' ').slice(0, -1).map(Number));
      // Collected instead of failing at once, so the remaining rounds still run and the message
      // names each loss.
      if (killed - last > 1000) lost.push(`${victim}: ${killed - last} ms`);
      await next.quit();
    }
    expect(lost).toEqual([]);
  },
  KILLS * 80_000,
);

test('the studio waits for work that the disk doesn’t give yet, and says so', async () => {
  const app = await startApp({ env: withSpeech });
  const page = await app.page();
  await chooseVoice(page);
  await scriptOf(page).fill('We kept the lamp burning.');
  await secondLater(page);
  // As a killed browser leaves it: only the journal has the work. That the first start is over has long been stored.
  await page.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (!key.startsWith('ondrelle.setup.')) localStorage.removeItem(key);
  });
  // Runs on the next load before the page's own scripts, so the reloaded page finds the database
  // failing from its first attempt. The page that is open now isn't affected.
  await page.addInitScript(() => {
    const open = Object.getOwnPropertyDescriptor(IDBFactory.prototype, 'open')!;
    const fail = () => {
      throw new DOMException('Internal error', 'UnknownError');
    };
    Object.defineProperty(IDBFactory.prototype, 'open', { ...open, value: fail });
    // Puts the original method back without a reload. The studio has to go on from its waiting
    // screen by itself.
    addEventListener('disk-answers', () => void Object.defineProperty(IDBFactory.prototype, 'open', open));
  });
  await page.reload();
  await page.getByRole('heading', { name: 'Your last work can’t be read yet.' }).waitFor();
  await page.evaluate(() => dispatchEvent(new Event('disk-answers')));
  await chosenVoice(page).waitFor();
  expect(await scriptOf(page).inputValue()).toBe('We kept the lamp burning.');
  await app.quit();
});

test('what a full storage has no room for is kept; two windows follow each other’s settings', async () => {
  const app = await startApp({ env });
  let page = await open(app);
  await page.evaluate(() => {
    // Fills the storage to the last character: pieces of 262,144 are stored until one is refused,
    // then pieces of half that size, down to 1. Halving 1 gives 0 and ends the loop. `piece` rises
    // on success alone, so a refused key is tried again with less.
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
  const words = 'longer than what was there';
  await write(page, words);
  // Read back from the running page first, then once more after a restart.
  await until('the words', async () => (await read(page))[0] === JSON.stringify(words));
  await app.quit();
  const next = await startApp({ env, after: app });
  page = await open(next);
  expect(await read(page)).toEqual([JSON.stringify(words), words]);
  // Makes room again, because storing the locale further down would throw in a full storage.
  await page.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.startsWith('filler')) localStorage.removeItem(key);
  });

  // A page of the same context shares local storage with the first. The browser reports a change
  // to the other windows and not to the one that made it, so both directions are tried.
  const second = await page.context().newPage();
  // Without the host's bridge a window first asks whether it may come in.
  await second.route('**/api/health', (route) => route.fulfill({ json: {} }));
  await second.goto(page.url());
  await second.waitForSelector('#root > *');
  const look = (one: Page) =>
    one.evaluate(() => [document.documentElement.style.fontSize, document.documentElement.dir]);
  await second.keyboard.press('Control+Equal');
  await until('the larger scale', async () => (await look(page))[0] === '110%');
  await page.evaluate(() => localStorage.setItem('ondrelle.locale', 'ar'));
  await until('the other direction', async () => (await look(second))[1] === 'rtl');
  await second.close();
  await next.quit();
});

test('while nothing reaches the disk the window says so, and a quit waits for an answer', async () => {
  const app = await startApp({ env });
  const page = await app.page();
  const notice = page.getByText('Your work is not being saved.');
  const question = page.getByRole('dialog', { name: 'Quit without saving?' });
  // A handle keeps the two functions in the page, where they share the saved descriptor. Functions
  // can't be returned to the test as values.
  const disk = await page.evaluateHandle(() => {
    const put = Object.getOwnPropertyDescriptor(IDBObjectStore.prototype, 'put')!;
    const fail = () => {
      throw new DOMException('The disk is full', 'QuotaExceededError');
    };
    return {
      // Replaced on the prototype, so stores that are already open fail as well.
      fill: () => void Object.defineProperty(IDBObjectStore.prototype, 'put', { ...put, value: fail }),
      free: () => void Object.defineProperty(IDBObjectStore.prototype, 'put', put),
    };
  });
  // A failing `put` isn't noticed until something is written. The larger scale is a change that
  // has to be saved.
  const fillDisk = async () => {
    await disk.evaluate(({ fill }) => fill());
    await page.keyboard.press('Control+Equal');
    await notice.waitFor();
  };

  await fillDisk();
  app.host.kill('SIGTERM');
  await question.getByRole('button', { name: 'Stay' }).click();
  // The test changes nothing after this, so the notice has to go without new input.
  await disk.evaluate(({ free }) => free());
  await notice.waitFor({ state: 'detached' });

  await fillDisk();
  await page.evaluate(() => window.ondrelle.window.close());
  await pressLast(question.getByRole('button', { name: 'Quit anyway' }));
  expect(await app.ended).toBe(0);
  await app.gone();
});

test('when the folder with the settings is replaced the window says that nothing is saved, and a restart goes on there', async () => {
  const app = await startApp({ env });
  const page = await app.page();
  const { userData, root } = app.folders;
  // Files that are already open move along with the renamed folder, while the old path now leads
  // to a new, nearly empty one.
  await rename(userData, join(root, 'replaced'));
  await mkdir(join(userData, 'browser'), { recursive: true });
  await page.getByText('Your work is not being saved.').waitFor();
  // Another launch is tried once the socket exists at the new place. Its exit code 0 is expected
  // while the first application keeps running.
  await until('the place where later starts ask', () => existsSync(join(userData, 'instance.sock')));
  expect(await app.launch()).toBe(0);
  app.host.kill('SIGTERM');
  await page.getByRole('dialog', { name: 'Quit without saving?' }).getByRole('button', { name: 'Stay' }).click();
  await pressLast(page.getByRole('button', { name: 'Restart', exact: true }));
  await app.nextPage();
});

test('a folder with the settings that was away for a while takes what is written again, and holds no quit back', async () => {
  const app = await startApp({ env });
  const page = await app.page();
  const { userData, root } = app.folders;
  const notice = page.getByText('Your work is not being saved.');
  await rename(userData, join(root, 'away'));
  await notice.waitFor();
  // A rename onto a folder that isn't empty fails, so whatever stands there is first moved aside
  // under a name of its own. If something new appears between the two steps, the second fails and
  // the next attempt starts over.
  await until('the folder back in its place', async () => {
    // The browser may have begun another one there.
    await rename(userData, join(root, `begun ${Date.now()}`)).catch(() => {});
    return await rename(join(root, 'away'), userData).then(
      () => true,
      () => false,
    );
  });
  await notice.waitFor({ state: 'detached' });
  // No dialog is answered here, so a quit that still asked would not get through.
  await app.quit();
});

test('one wrong byte in the browser’s database costs no saved book, and none that was deleted comes back', async () => {
  const app = await startApp({ env: withSpeech });
  let page = await app.page();
  const go = (address: string) => page.evaluate((to) => void (location.hash = to), address);
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const saved = page.getByText('Project saved');
  expect(await page.evaluate(() => navigator.storage.persisted())).toBe(true);
  await go('#/audiobook');
  await scriptOf(page).fill('# One\nThe lamp burned all night.');
  await page.getByRole('tab', { name: 'Projects' }).click();
  for (const [name, save] of [
    ['The lamp', 'Save'],
    ['The pier', 'Save as copy'],
    ['The gull', 'Save as copy'],
  ] as const) {
    await page.getByRole('textbox', { name: 'Project name' }).fill(name);
    // The message from the previous save has to be gone, or the wait after the click would be met
    // by the old one.
    await saved.waitFor({ state: 'detached' });
    await button(save).click();
    await saved.waitFor();
  }
  await button('Delete The gull').click();
  await button('Confirm').click();
  await button('Delete The gull').waitFor({ state: 'detached' });
  await app.quit();

  const database = join(app.folders.userData, 'browser/Default/IndexedDB/https_ondrelle.localhost_0.indexeddb.leveldb');
  // Turns over every bit of the middle byte: of 17 bytes that is index 8, and 0x31 becomes 0xce.
  // Exactly one file may match the ending, since the names are joined into one path. The
  // application must have quit before.
  async function damage(ending: string) {
    const file = join(database, ...(await readdir(database)).filter((name) => name.endsWith(ending)));
    const bytes = await readFile(file);
    bytes[bytes.length >> 1]! ^= 0xff;
    await writeFile(file, bytes);
  }
  // All of it is there, but nothing tells the browser so.
  await damage('CURRENT');
  const whole = await startApp({ env: withSpeech, after: app });
  page = await whole.page();
  await go('#/projects');
  await button('The pier').waitFor();
  await whole.quit();

  // This time the records themselves are hit, and the books come back through the Restore button.
  // Two are expected, the lamp and the pier, because the gull was deleted.
  await damage('.log');
  const next = await startApp({ env: withSpeech, after: app });
  page = await next.page();
  await go('#/projects');
  await button('Restore').click();
  await page.getByText('Restored: 2').waitFor();
  await button('The pier').waitFor();
  await button('The lamp').click();
  await expect.poll(() => scriptOf(page).inputValue()).toBe('# One\nThe lamp burned all night.');
  await next.quit();
});
