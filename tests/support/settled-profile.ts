import { existsSync, rmSync } from 'node:fs';
import { cp, mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';
import { chromiumPath } from './chromium.ts';

/** Local storage and databases. */
const STORAGE = ['Default/Local Storage', 'Default/IndexedDB'];

/** The profile of a browser in which the application's page has stored something. Goes with the process. */
export async function makeProfile(store: (page: Page) => Promise<unknown>): Promise<string> {
  const profile = await mkdtemp(join(tmpdir(), 'ondrelle-settled-'));
  process.once('exit', () => rmSync(profile, { recursive: true, force: true }));
  const browser = await chromium.launchPersistentContext(profile, { executablePath: chromiumPath! });
  const page = await browser.newPage();
  await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto(BROWSER_ORIGIN);
  await store(page);
  await browser.close();
  return profile;
}

/** Spares an application that starts for the first time the way to its studio. */
export const makeSettledProfile = (): Promise<string> =>
  makeProfile((page) => page.evaluate(() => localStorage.setItem('ondrelle.setup.complete.v1', '1')));

/** Gives a browser that has never run what was stored in another one. */
export async function moveIn(profile: string, from: string): Promise<void> {
  for (const folder of STORAGE)
    if (existsSync(join(from, folder))) await cp(join(from, folder), join(profile, folder), { recursive: true });
}
