/*
 * Runs the application against a cloud, a keyring and a browser that are started once and closed
 * at the end. The sign-in crosses two windows: a click in the application makes it ask for an
 * address to be opened, and the browser goes there to answer. A second run then takes over from
 * the first, which shows what was kept between them and what signing out removes.
 */
import { readdir } from 'node:fs/promises';
import { chromium, type Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startApp, until, type App } from '#tests/support/app.ts';
import { chromiumArgs, chromiumPath } from '#tests/support/chromium.ts';
import { startKeyring, type Keyring } from '#tests/support/keyring.ts';
import { Cloud } from '#tests/support/outside/cloud.ts';

let cloud: Cloud;
let keyring: Keyring;
/** The person's own, in which they sign in. */
let browser: Browser;
beforeAll(async () => {
  [cloud, keyring, browser] = await Promise.all([
    Cloud.start(),
    startKeyring(),
    chromium.launch({ executablePath: chromiumPath!, args: chromiumArgs }),
  ]);
});
afterAll(async () => {
  cloud.close();
  await Promise.all([keyring.close(), browser.close()]);
});

const accountOf = async (app: App) => (await app.page()).evaluate(() => window.ondrelle.account.get());

/** Signs in from the window's corner, and answers in the browser as the person does. Gives what they read there last. */
async function signIn(app: App, answer: 'Allow' | 'Refuse'): Promise<string> {
  // The count from before the click is the index of the next request to open something. With two
  // earlier requests it is 2, and that entry stays undefined until the new one arrives, so an old
  // address is not taken for it.
  const before = (await app.asked()).length;
  await (await app.page()).getByRole('button', { name: 'Sign in' }).click();
  const opened = await until('the sign-in page', async () => (await app.asked())[before]);
  const page = await browser.newPage();
  await page.goto(opened.replace('xdg-open ', ''));
  // Kept before the click, because the heading may be read only once the address has changed.
  // Otherwise it could still be that of the question.
  const question = page.url();
  await page.getByText(answer, { exact: true }).click();
  await page.waitForURL(({ href }) => href !== question);
  return page.getByRole('heading').innerText();
}

test('who signs in stays so after a restart, and signing out leaves nothing behind', async () => {
  const env = { ...cloud.env, ...keyring.env };
  const app = await startApp({ env });
  const page = await app.page();
  // Nothing may reach the cloud before the account features are switched on in the next step.
  expect(cloud.requests).toEqual([]);
  await page.evaluate(() => window.ondrelle.account.setSwitches({ accountEnabled: true }));
  expect(await signIn(app, 'Allow')).toBe('You are signed in');
  await page.getByRole('button', { name: 'Ada Quill' }).waitFor();
  expect((await accountOf(app)).remembered).toBe(true);
  await app.quit();

  const again = await startApp({ env, after: app });
  const reopened = await again.page();
  await reopened.getByRole('button', { name: 'Ada Quill' }).click();
  await reopened.getByRole('menuitem', { name: 'Sign out' }).click();
  await reopened.getByRole('button', { name: 'Sign in' }).waitFor();
  expect(await accountOf(again)).toMatchObject({ signedIn: false, notice: null, profile: null });
  expect(cloud.sessions).toBe(0);
  expect(await readdir(app.folders.userData)).not.toContain('account.json');
});
