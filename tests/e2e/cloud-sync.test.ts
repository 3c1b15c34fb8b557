/*
 * Runs two applications for one account against one cloud and compares how their windows look.
 * setUp brings each from a fresh start to a working sync; after that the test changes settings on
 * one side and waits for them on the other. Setting a failure on the cloud cuts both off at once,
 * and clearing it lets them catch up.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startApp, until, type App } from '#tests/support/app.ts';
import { createSyncStore, syncRoutes } from '#tests/support/outside/cloud-sync.ts';
import { Cloud } from '#tests/support/outside/cloud.ts';

let cloud: Cloud;
beforeAll(async () => {
  // One store for both applications, since it is through this that they learn of each other's
  // changes.
  cloud = await Cloud.start({ routes: [syncRoutes(createSyncStore())] });
});
afterAll(() => cloud.close());

const open = (page: Page, name: string) =>
  page.evaluate((address) => void (location.hash = address), `#/settings/${name}`);
const toggle = (page: Page, name: string) => page.getByRole('switch', { name, exact: true }).click();

/** What a person does on a new computer, from the first switch to the last. */
async function setUp(app: App): Promise<Page> {
  const page = await app.page();
  await open(page, 'account');
  await toggle(page, 'Account features');
  await page.getByRole('main').getByRole('button', { name: 'Sign in' }).click();
  const opened = await until('the sign-in page', async () => (await app.asked()).at(-1));
  // The consent page is read without a browser: the link before 'Allow' is cut out of its HTML and
  // fetched.
  const consent = await (await fetch(opened.replace('xdg-open ', ''))).text();
  // In HTML an & within an address is written &amp;, so 'a=1&amp;b=2' has to become 'a=1&b=2'
  // again before it is fetched.
  await fetch(/href="([^"]+)">Allow/.exec(consent)![1]!.replaceAll('&amp;', '&'));
  await toggle(page, 'Cloud sync');
  await page.getByRole('button', { name: 'Turn on sync' }).click();
  await page.getByText('This device').waitFor();
  return page;
}

const mode = (page: Page) => page.evaluate(() => document.documentElement.style.colorScheme);
const choose = async (page: Page, name: string) => {
  await open(page, 'appearance');
  await page.getByRole('button', { name, exact: true }).first().click();
};

test('two computers of one person have the same settings within seconds, also after both were offline', async () => {
  const apps = await Promise.all([startApp({ env: cloud.env }), startApp({ env: cloud.env })]);
  const desk = await setUp(apps[0]!);
  const laptop = await setUp(apps[1]!);

  await choose(desk, 'Light');
  // Sooner than a device asks by itself for what it may have missed.
  await until('the theme', async () => (await mode(laptop)) === 'light', 20_000);

  // Neither hears of the other, and the later change reaches the cloud first.
  cloud.failure = 503;
  await choose(desk, 'Dark');
  // Puts a clear second between the two changes, so that 'System' is the later one and has to win
  // on both sides.
  await laptop.waitForTimeout(1000);
  await choose(laptop, 'System');
  await laptop.getByRole('switch', { name: 'Translucent panels' }).click();
  cloud.failure = undefined;
  // Gives the chosen mode and whether the panels are translucent. Joined, the expected pair reads
  // 'system,false'. The second was changed on the laptop alone, so on the desk it can only have
  // come through the cloud.
  const look = (page: Page) =>
    page.evaluate(() => [
      (JSON.parse(localStorage.getItem('ondrelle.theme.v2')!) as { mode: string }).mode,
      document.documentElement.dataset['glass'],
    ]);
  for (const page of [desk, laptop])
    await until('the newest look', async () => (await look(page)).join() === 'system,false');

  await open(laptop, 'account');
  await toggle(laptop, 'Cloud sync');
  // The switch has to show that it is off before the desk changes anything, or the change could
  // still slip through.
  await laptop.getByRole('switch', { name: 'Cloud sync', exact: true, checked: false }).waitFor();
  await choose(desk, 'Light');
  // That nothing arrives cannot be waited for, so the change gets four seconds in which it could
  // have come.
  await desk.waitForTimeout(4000);
  expect((await look(laptop))[0]).toBe('system');
});
