import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { test } from 'vitest';
import { startApp } from '#tests/support/app.ts';
import { english } from '#tests/support/english.ts';
import { layOutHeritage } from '#tests/support/heritage.ts';
import { speechControl } from '#tests/support/speech-control.ts';
import { byLetters, bySentences } from './english.ts';
import { inspect } from './inspect.ts';
import type { LookedAt } from './languages.ts';
import { readOwnWords } from './own-words.ts';
import { Report } from './report.ts';

const SIZES = [
  [1000, 640],
  [1280, 820],
  [1600, 1000],
] as const;

const env = (name: string) => process.env[`ONDRELLE_LOOK_${name}`]!;

/** Waits until nothing has changed for a moment. */
const rest = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        let quiet = setTimeout(done, 250);
        const watch = new MutationObserver(() => {
          clearTimeout(quiet);
          quiet = setTimeout(done, 250);
        });
        const limit = setTimeout(done, 3000);
        function done() {
          watch.disconnect();
          clearTimeout(limit);
          clearTimeout(quiet);
          resolve();
        }
        watch.observe(document.body, { subtree: true, childList: true, characterData: true });
      }),
  );

/** Without a reload, as when another window has changed it. */
const speak = (page: Page, code: string) =>
  page.evaluate((newValue) => {
    const key = 'ondrelle.locale';
    localStorage.setItem(key, newValue);
    dispatchEvent(new StorageEvent('storage', { key, newValue, storageArea: localStorage }));
  }, code);

/** Every address that the router knows. Where it leaves a part open, a link there or a wrong address fills it. */
async function addressesOf(page: Page): Promise<string[]> {
  const paths = await page.evaluate(() =>
    Object.keys((globalThis as unknown as { __TSR_ROUTER__: { routesByPath: object } }).__TSR_ROUTER__.routesByPath),
  );
  const addresses: string[] = [];
  for (const path of paths) {
    const [, above, named] = /^(.*)\/\$(\w*)$/.exec(path) ?? [];
    if (above === undefined) addresses.push(path);
    else if (!named) addresses.push(`${above}/nowhere`);
    else {
      await page.evaluate((to) => void (location.hash = to), above);
      // In the application's window links have no address.
      await page.locator('main').getByRole('link').first().click();
      addresses.push(await page.evaluate(() => location.hash.slice(1)));
    }
  }
  return addresses;
}

test('every page', async () => {
  const application = env('FOLDER');
  const { code, texts, madeUp } = JSON.parse(await readFile(join(application, 'page.json'), 'utf8')) as LookedAt;
  const own = await readOwnWords();
  const report = new Report(madeUp ? byLetters(own) : bySentences(english, texts), own);

  const app = await startApp({
    script: join(application, 'main/index.js'),
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, join(application, 'speech/index.js')]),
      KESTRANE_SPEECH_CONTROL: speechControl(),
    },
    layOut: layOutHeritage,
  });
  const page = await app.page();
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.getByRole('button', { name: 'Local: Ready' }).waitFor();
  await speak(page, code);
  await page.waitForFunction((lang) => document.documentElement.lang === lang, code);

  const wanted = env('PAGES').split(' ').filter(Boolean);
  const addresses = (await addressesOf(page)).filter(
    (address) => wanted.length === 0 || wanted.some((start) => address.startsWith(start)),
  );
  for (const address of addresses) {
    await page.evaluate((to) => void (location.hash = to), address);
    for (const [width, height] of SIZES) {
      await page.setViewportSize({ width, height });
      await rest(page);
      const seen = await page.evaluate(inspect);
      const name = `${address.slice(1).replaceAll('/', '-') || 'home'}-${width}.png`;
      await page.screenshot({ path: join(env('PICTURES'), name) });
      if (seen.sideways.length > 0) {
        await speak(page, 'en');
        await rest(page);
        const usual = new Set((await page.evaluate(inspect)).sideways.map(({ place }) => place));
        seen.sideways = seen.sideways.filter(({ place }) => !usual.has(place));
        await speak(page, code);
      }
      report.add(address, width, seen);
    }
  }
  await writeFile(join(env('PICTURES'), 'report.txt'), report.text());
});
