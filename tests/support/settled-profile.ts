import { rmSync } from 'node:fs';
import { cp, mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { chromiumPath } from './chromium.ts';

const STORAGE = 'Default/Local Storage';

/** What the browser keeps for somebody who has been through the first start. Made once for each run of a file. */
async function makeStorage(origin: string): Promise<string> {
  const profile = await mkdtemp(join(tmpdir(), 'ondrelle-settled-'));
  process.once('exit', () => rmSync(profile, { recursive: true, force: true }));
  const browser = await chromium.launchPersistentContext(profile, { executablePath: chromiumPath! });
  const page = await browser.newPage();
  await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto(origin);
  await page.evaluate(() => localStorage.setItem('ondrelle.setup.complete.v1', '1'));
  await browser.close();
  return join(profile, STORAGE);
}

let storage: Promise<string> | undefined;

/** Spares an application that is about to start for the first time the way to its studio. */
export async function settle(profile: string, origin: string): Promise<void> {
  await cp(await (storage ??= makeStorage(origin)), join(profile, STORAGE), { recursive: true });
}
