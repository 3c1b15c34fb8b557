import { spawn } from 'node:child_process';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { startApp, until, type App } from '#tests/support/app.ts';
import { chromiumPath } from '#tests/support/chromium.ts';
import { figure, median } from '#tests/support/figure.ts';

const ROUNDS = 9;
/** By then both have long drawn: a driver that attaches sooner holds the application up, and the empty page not. */
const DRAWN_MS = 1200;

/** Taken from the page's own clock, so that finding the page costs nothing. */
const firstPaint = (page: Page) =>
  until('the first paint', () =>
    page.evaluate(() => {
      const paint = performance.getEntriesByName('first-contentful-paint')[0];
      return paint && performance.timeOrigin + paint.startTime;
    }),
  );

async function blankPage(profile: string): Promise<number> {
  const started = Date.now();
  const args = ['--headless', '--screen-info={1600x1000}', '--no-first-run', '--password-store=basic'];
  args.push('--disable-background-networking', '--disable-component-update', '--disable-sync');
  args.push('--remote-debugging-port=0', `--user-data-dir=${profile}`, 'data:text/html,.');
  if (process.getuid?.() === 0) args.unshift('--no-sandbox');
  const port = join(profile, 'DevToolsActivePort');
  await rm(port, { force: true });
  const child = spawn(chromiumPath!, args, { stdio: 'ignore' });
  const ended = new Promise((resolve) => child.once('exit', resolve));
  await sleep(DRAWN_MS);
  const driver = await until('the browser', async () => (await readFile(port, 'utf8').catch(() => '')).split('\n')[0]);
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${driver}`);
  const page = await until('the page', () => browser.contexts()[0]?.pages()[0]);
  const shown = await firstPaint(page);
  await (await browser.newBrowserCDPSession()).send('Browser.close').catch(() => {});
  await ended;
  return shown - started;
}

figure('start to the first screen, against the bare browser with an empty page', { atMost: 1.5 }, async () => {
  const profile = await mkdtemp(join(tmpdir(), 'ondrelle-blank-'));
  const own: number[] = [];
  const blank: number[] = [];
  let app: App | undefined;
  try {
    // The first round only fills the caches of both.
    for (let round = 0; round <= ROUNDS; round++) {
      const started = Date.now();
      // Where it is set, it costs every start of Node.js tens of milliseconds, and the empty page none.
      const env = { ONDRELLE_SKIP_BACKEND: '1', NODE_EXTRA_CA_CERTS: undefined };
      app = await startApp({ ...(app ? { after: app } : {}), env });
      await sleep(DRAWN_MS);
      const shown = await firstPaint(await app.page());
      await app.quit();
      const bare = await blankPage(profile);
      if (round === 0) continue;
      own.push(shown - started);
      blank.push(bare);
    }
  } finally {
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  }
  console.log(`first screen ${median(own).toFixed(0)} ms, empty page ${median(blank).toFixed(0)} ms`);
  return median(own) / median(blank);
});
