import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { chromiumArgs, chromiumPath } from '#tests/support/chromium.ts';
import { rest } from './turns.ts';

const ORIGIN = 'https://gate.localhost';

/**
 * The page in a browser without a host, where it shows what stands before the studio while there is no speech backend.
 * Gives the ways to all these screens, by their names.
 */
export async function openGate(built: string, code: string) {
  const browser = await chromium.launch({ executablePath: chromiumPath!, args: chromiumArgs });
  const page = await browser.newPage({ reducedMotion: 'reduce' });
  await page.route(`${ORIGIN}/**`, (route) =>
    route.fulfill({ path: join(built, new URL(route.request().url()).pathname) }).catch(() => route.abort()),
  );
  await page.addInitScript((locale) => localStorage.setItem('ondrelle.locale', locale), code);
  await page.goto(`${ORIGIN}/index.html#/gate`);
  const states = page.getByLabel('Status');
  await states.waitFor();
  const names = await states.locator('option').allTextContents();
  const arrive = async (name: string) => {
    await states.selectOption({ index: 0 });
    await rest(page, 60);
    await states.selectOption({ index: names.indexOf(name) });
    await rest(page, 150);
  };
  return { page, names, arrive, close: () => browser.close() } satisfies { page: Page; [more: string]: unknown };
}
