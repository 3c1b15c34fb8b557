/*
 * Checks that long drafts outlive a SIGKILL of the host. A script built once from long-drafts.ts
 * is run in the page, where its drafts object is put on globalThis so that later evaluate calls
 * can write, type and read through it. A second app, started after the first, opens the drafts
 * again and must find the script, the output and the lines whole.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startApp, type App } from '#tests/support/app.ts';
import { buildPageScript } from '#tests/support/page-script.ts';
import { secondLater } from '#tests/support/second-later.ts';

interface Drafts {
  write(): void;
  type(): void;
  read(): Record<string, boolean>;
}
declare const longDrafts: { openDrafts(): Promise<Drafts> };
declare global {
  var drafts: Drafts;
}

const env = { ONDRELLE_SKIP_BACKEND: '1' };

let run: (page: Page) => Promise<void>;
beforeAll(async () => {
  run = await buildPageScript('long-drafts.ts', 'longDrafts');
});

async function open(app: App): Promise<Page> {
  const page = await app.page();
  await run(page);
  await page.evaluate(async () => void (globalThis.drafts = await longDrafts.openDrafts()));
  return page;
}

test('a finished novel and the dub of a long film are whole after the host was killed a second after a key press', async () => {
  const app = await startApp({ env });
  const page = await open(app);
  await page.evaluate(() => globalThis.drafts.write());
  await secondLater(page);
  await page.evaluate(() => globalThis.drafts.type());
  await secondLater(page);
  app.host.kill('SIGKILL');
  await app.ended;
  await app.gone();
  // The first app has ended and gone by now, so what is read below can only come from what was
  // kept outside the killed process.
  const next = await startApp({ env, after: app });
  const after = await open(next);
  expect(await after.evaluate(() => globalThis.drafts.read())).toEqual({ script: true, output: true, lines: true });
  await next.quit();
});
