import { existsSync, rmSync } from 'node:fs';
import { cp, mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { chromiumPath } from './chromium.ts';

/** Local storage and databases. */
const STORAGE = ['Default/Local Storage', 'Default/IndexedDB'];

/** The profile of a browser in which a page of that origin has stored something. Goes with the end of the file. */
export async function makeProfile(origin: string, store: (page: Page) => Promise<unknown>): Promise<string> {
  const profile = await mkdtemp(join(tmpdir(), 'ondrelle-settled-'));
  process.once('exit', () => rmSync(profile, { recursive: true, force: true }));
  const browser = await chromium.launchPersistentContext(profile, { executablePath: chromiumPath! });
  const page = await browser.newPage();
  await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto(origin);
  await store(page);
  await browser.close();
  return profile;
}

/** Gives a browser that has never run what was stored in another one. */
export async function moveIn(profile: string, from: string): Promise<void> {
  for (const folder of STORAGE)
    if (existsSync(join(from, folder))) await cp(join(from, folder), join(profile, folder), { recursive: true });
}

let settled: Promise<string> | undefined;

/** Spares an application that is about to start for the first time the way to its studio. */
export async function settle(profile: string, origin: string): Promise<void> {
  settled ??= makeProfile(origin, (page) =>
    page.evaluate(() => localStorage.setItem('ondrelle.setup.complete.v1', '1')),
  );
  await moveIn(profile, await settled);
}
