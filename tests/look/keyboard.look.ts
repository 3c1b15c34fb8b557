/*
 * Has buttons pressed by keyboard on the wanted pages and notes where the focus is gone
 * afterwards. Several studios take addresses from one queue and hand `look` to `explore`; `look`
 * asks the page through `isLost`. All studios add to the same lists, from which the report is
 * written at each find and once more at the end.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { without } from './english.ts';
import { explore } from './explore.ts';
import { built, isWanted, pictures, studioCount } from './order.ts';
import { readOwnWords } from './own-words.ts';
import { arrive, openStudio, type Studio } from './studio.ts';
import { addressesOf, rest } from './turns.ts';

const lost: string[] = [];
const pressed = new Set<string>();
const report = () =>
  lost.length === 0
    ? `Nothing to mend: of ${pressed.size} buttons none loses the focus.\n`
    : `The focus is lost after\n${lost.join('\n')}\n`;
afterAll(() => writeFileSync(join(pictures, 'report.txt'), report()));

/** Runs in the page: whether a key that is pressed now reaches nothing. */
function isLost(): boolean {
  const { activeElement: focused, body } = document;
  return (
    !focused ||
    focused === body ||
    !focused.checkVisibility({ visibilityProperty: true }) ||
    focused.matches(':disabled')
  );
}

/** Work that a button has started may take its place when it ends, too. */
async function look(page: Page, place: string) {
  const atWork = page.locator('[aria-busy=true]:visible, [role=progressbar]:visible');
  // At most twelve rests, so work that never ends can't hold up the run. A focus that is already
  // lost ends the waiting early.
  for (let times = 0; times < 12 && (await atWork.count()) > 0; times++) {
    if (await page.evaluate(isLost)) break;
    await rest(page, 250);
  }
  if (!(await page.evaluate(isLost))) return;
  // What closes may give the focus back a moment later.
  await rest(page, 300);
  if (!(await page.evaluate(isLost))) return;
  lost.push(place);
  // The number is read right after the push, with no waiting between, so the third place gets
  // “3.png” even when several studios find something at once.
  await page.screenshot({ path: join(pictures, `${lost.length}.png`) });
  writeFileSync(join(pictures, 'report.txt'), report());
}

async function press({ page, app }: Studio, addresses: string[], own: readonly string[]) {
  for (let address = addresses.shift(); address !== undefined; address = addresses.shift()) {
    await explore(address, {
      page,
      arrive: (place) => arrive(page, place),
      isAt: (place) => page.evaluate((hash) => location.hash === hash, `#${place}`),
      look: (place) => look(page, place),
      without: (text) => without(text, own),
      pressed,
      deepest: 2,
      byKeyboard: true,
    });
  }
  app.takeFaults();
}

test('whoever presses a button with the keyboard can go on from there', async () => {
  const studios = [await openStudio(built, 'en')];
  const due = (await addressesOf(studios[0]!.page)).filter(isWanted);
  // The first studio was needed to read the addresses. More are opened only while there are
  // addresses for them: two addresses with a count of four make two studios.
  while (studios.length < Math.min(studioCount, due.length)) studios.push(await openStudio(built, 'en'));
  const own = await readOwnWords();
  await Promise.all(studios.map((studio) => press(studio, due, own)));
  // An order that matches no page would otherwise pass, since nothing pressed means nothing lost.
  expect(pressed.size).toBeGreaterThan(0);
  expect(lost).toEqual([]);
});
