import { appendFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, test } from 'vitest';
import { until } from '#tests/support/app.ts';
import { english } from '../../scripts/translations/english.ts';
import { readHints } from './controls.ts';
import { byLetters, bySentences, without } from './english.ts';
import { explore, type Ways } from './explore.ts';
import { openGate } from './gate.ts';
import { inspect, type Seen } from './inspect.ts';
import { languages, madeUp } from './looked-at.ts';
import { built, isWanted, pictures, studioCount } from './order.ts';
import { readOwnWords } from './own-words.ts';
import { Report } from './report.ts';
import { arrive, openStudio, refuse, type Studio } from './studio.ts';
import { addressesOf, rest, speak } from './turns.ts';

const WIDE = { width: 1600, height: 1000 };
const USUAL = { width: 1280, height: 820 };
const NARROW = { width: 1000, height: 640 };
/** Many languages take long: they are looked at where most would show, and one alone everywhere. */
const areMany = languages.length > 3;
const SIZES = areMany ? [WIDE, NARROW] : [WIDE, USUAL, NARROW];

/** The one that all is pressed in; the others are looked at in between. */
const { code } = languages[0]!;
const own = await readOwnWords();
const report = new Report(
  new Map(languages.map((one) => [one.code, madeUp ? byLetters(own) : bySentences(own, english, one.texts)])),
  own,
);

const writeReport = () => writeFileSync(join(pictures, 'report.txt'), report.text());
let taken = 0;

async function turnTo(page: Page, language: string) {
  await speak(page, language);
  await page.waitForFunction((lang) => document.documentElement.lang === lang, language);
  await rest(page, 60);
}

/** What is cut may stand whole in a hint, which speaks the language that it was called up in. */
const explained = new Set<string>();

async function seeIn(page: Page, language: string): Promise<Seen> {
  await turnTo(page, language);
  const isOpen = ({ fault, text }: Seen['badly'][number]) =>
    // No real word is as long as the longest made-up ones.
    fault === 'breaks a word' ? !madeUp : fault !== 'cut' || !explained.has(`${language} ${text}`);
  const seen = await page.evaluate(inspect);
  const cut = seen.badly.filter((one) => one.fault === 'cut' && isOpen(one)).map(({ text }) => text);
  if (cut.length === 0) return { ...seen, badly: seen.badly.filter(isOpen) };
  await page.evaluate(readHints, cut);
  const again = await page.evaluate(inspect);
  const left = new Set(again.badly.map(({ text }) => text));
  for (const text of cut) if (!left.has(text)) explained.add(`${language} ${text}`);
  return { ...again, badly: again.badly.filter(isOpen) };
}

/** Notes what is wrong with the page as it stands, at the sizes of three screens, if it says anything new. */
async function look(page: Page, place: string) {
  if (!report.hasNews(await page.evaluate(inspect))) return;
  for (const size of SIZES) {
    await page.setViewportSize(size);
    let usual: Set<string> | undefined;
    for (const language of languages) {
      let seen = await seeIn(page, language.code);
      if (report.wouldAdd(language.code, { ...seen, sideways: [] })) {
        // What the speech service has to say in the new language may be on its way.
        await rest(page, 1000);
        seen = await seeIn(page, language.code);
      }
      if (seen.sideways.length > 0) {
        if (!usual) {
          await turnTo(page, 'en');
          usual = new Set((await page.evaluate(inspect)).sideways.map(({ place: at }) => at));
          await turnTo(page, language.code);
        }
        seen.sideways = seen.sideways.filter(({ place: at }) => !usual!.has(at));
      }
      const isNew = report.add(place, size.width, language.code, seen);
      if (isNew) writeReport();
      else if (languages.length > 1) continue;
      const picture = `${String(++taken).padStart(4, '0')}-${language.code}-${size.width}.png`;
      await page.screenshot({ path: join(pictures, picture) });
      appendFileSync(join(pictures, 'places.txt'), `${picture}  ${place}\n`);
    }
  }
  await turnTo(page, code);
}

const waysOf = (page: Page, pressed: Ways['pressed'], place: Pick<Ways, 'arrive' | 'isAt'>): Ways => ({
  page,
  ...place,
  look: (place) => look(page, place),
  without: (text) => without(text, own),
  pressed,
  deepest: areMany ? 1 : 3,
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
    report.hear(address, code, await page.evaluate(readHints, undefined));
    await look(page, address);
    await explore(address, ways);
  }
  const dialogs = (await app.asked()).filter((command) => command.startsWith('zenity'));
  report.hear(
    'dialogs of the system',
    code,
    dialogs.flatMap((dialog) => dialog.split(/ --[\w-]+=?/).slice(1)),
  );
  // What a page complains of while all its buttons are pressed is the business of other tests.
  app.takeFaults();
}

let studios: Studio[];
let addresses: string[];
beforeAll(async () => {
  studios = [await openStudio(built, code)];
  addresses = (await addressesOf(studios[0]!.page)).filter(isWanted);
  // One after the other: together each would take longer than is waited for it.
  while (studios.length < Math.min(studioCount, addresses.length)) studios.push(await openStudio(built, code));
});
afterAll(writeReport);

test('every page, and all that opens on it', async () => {
  const [due, pressed] = [[...addresses], new Set<string>()];
  await Promise.all(studios.map((studio) => lookAtPages(studio, due, pressed)));
});

/** What fails shows without going deep, and what worked before is pressed once more. */
test.skipIf(areMany).each([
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
