import { appendFileSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, test } from 'vitest';
import { until } from '#tests/support/app.ts';
import { english } from '#tests/support/english.ts';
import { readHints } from './controls.ts';
import { byLetters, bySentences, without } from './english.ts';
import { explore, type Ways } from './explore.ts';
import { openGate } from './gate.ts';
import { inspect } from './inspect.ts';
import type { LookedAt } from './languages.ts';
import { readOwnWords } from './own-words.ts';
import { Report } from './report.ts';
import { arrive, openStudio, refuse, type Studio } from './studio.ts';
import { addressesOf, rest, speak } from './turns.ts';

const SIZES = [
  { width: 1600, height: 1000 },
  { width: 1280, height: 820 },
  { width: 1000, height: 640 },
];

const env = (name: string) => process.env[`ONDRELLE_LOOK_${name}`]!;
const built = env('FOLDER');
const { code, texts, madeUp } = JSON.parse(await readFile(join(built, 'page.json'), 'utf8')) as LookedAt;
const own = await readOwnWords();
const report = new Report(madeUp ? byLetters(own) : bySentences(english, texts), own);
const isWanted = (place: string) => {
  const wanted = env('PAGES').split(' ').filter(Boolean);
  return wanted.length === 0 || wanted.some((start) => place.startsWith(start));
};

let pictures = 0;

/** Notes what is wrong with the page as it stands, at the sizes of three screens, if it says anything new. */
async function look(page: Page, place: string) {
  if (!report.hasNews(await page.evaluate(inspect))) return;
  for (const size of SIZES) {
    await page.setViewportSize(size);
    await rest(page, 60);
    const seen = await page.evaluate(inspect);
    const picture = `${String(++pictures).padStart(4, '0')}-${size.width}.png`;
    await page.screenshot({ path: join(env('PICTURES'), picture) });
    appendFileSync(join(env('PICTURES'), 'places.txt'), `${picture}  ${place}\n`);
    if (seen.sideways.length > 0) {
      await speak(page, 'en');
      await rest(page);
      const usual = new Set((await page.evaluate(inspect)).sideways.map(({ place: at }) => at));
      seen.sideways = seen.sideways.filter(({ place: at }) => !usual.has(at));
      await speak(page, code);
      await rest(page);
    }
    report.add(place, size.width, seen);
  }
}

const waysOf = (page: Page, pressed: Ways['pressed'], place: Pick<Ways, 'arrive' | 'isAt'>): Ways => ({
  page,
  ...place,
  look: (place) => look(page, place),
  without: (text) => without(text, own),
  pressed,
  deepest: 3,
});

const studioPlaces = (page: Page): Pick<Ways, 'arrive' | 'isAt'> => ({
  arrive: (address) => arrive(page, address),
  isAt: (address) => page.evaluate((hash) => location.hash === hash, `#${address}`),
});

async function lookAtPages({ page, app }: Studio, addresses: string[], pressed: Set<string>) {
  const ways = waysOf(page, pressed, studioPlaces(page));
  for (let address = addresses.shift(); address !== undefined; address = addresses.shift()) {
    await ways.arrive(address);
    // Only whoever uses the keyboard sees a hint at once.
    await page.keyboard.press('Tab');
    report.hear(address, await page.evaluate(readHints));
    await look(page, address);
    await explore(address, ways);
  }
  const dialogs = (await app.asked()).filter((command) => command.startsWith('zenity'));
  report.hear(
    'dialogs of the system',
    dialogs.flatMap((dialog) => dialog.split(/ --[\w-]+=?/).slice(1)),
  );
  // What a page complains of while all its buttons are pressed is the business of other tests.
  app.takeFaults();
}

let studios: Studio[];
let addresses: string[];
beforeAll(async () => {
  studios = await Promise.all(Array.from({ length: Number(env('STUDIOS')) }, () => openStudio(built, code)));
  addresses = (await addressesOf(studios[0]!.page)).filter(isWanted);
});
afterAll(() => writeFileSync(join(env('PICTURES'), 'report.txt'), report.text()));

test('every page, and all that opens on it', async () => {
  const [due, pressed] = [[...addresses], new Set<string>()];
  await Promise.all(studios.map((studio) => lookAtPages(studio, due, pressed)));
});

/** What fails shows without going deep, and what worked before is pressed once more. */
test.each([
  { calls: 'GET *', state: 'without answers', pressing: false },
  { calls: 'P*', state: 'refused', pressing: true },
])('every page while the speech backend fails: $state', async ({ calls, state, pressing }) => {
  const [due, pressed] = [[...addresses], new Set<string>()];
  await Promise.all(
    studios.map(async (studio) => {
      await refuse(studio, calls);
      await studio.page.reload();
      const ways = { ...waysOf(studio.page, pressed, studioPlaces(studio.page)), deepest: 1 };
      for (let address = due.shift(); address !== undefined; address = due.shift()) {
        await ways.arrive(address);
        await ways.look(`${address} ${state}`);
        if (pressing) await explore(address, ways);
      }
      studio.app.takeFaults();
    }),
  );
});

test.runIf(isWanted('first start'))('the first start', async () => {
  const { page } = await openStudio(built, code, true);
  const wizard = page.locator('[data-slot=setup-wizard]');
  await wizard.waitFor();
  const title = () => wizard.getByRole('heading', { level: 1 }).allTextContents();
  for (let step = 1; await wizard.isVisible(); step++) {
    await rest(page);
    await look(page, `first start, step ${step}`);
    const before = (await title()).join();
    await wizard.getByRole('button').last().click();
    await until('the next step', async () => (await title()).join() !== before);
  }
});

test.runIf(isWanted('gate'))('what stands before the studio while there is no backend', async () => {
  const gate = await openGate(join(built, 'page'), code);
  const ways = waysOf(gate.page, new Set(), { arrive: gate.arrive, isAt: () => true });
  for (const name of gate.names) {
    await ways.arrive(name);
    await look(gate.page, `gate, ${name}`);
    await explore(name, ways);
  }
  await gate.close();
});
