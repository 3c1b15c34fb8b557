import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Browser } from 'playwright-core';
import { build, preview, type PreviewServer } from 'vite';
import { chromiumArgs, chromiumPath } from '#tests/support/chromium.ts';
import { figure } from '#tests/support/figure.ts';
import { startSpeech } from '#tests/support/speech.ts';

// The test runner asks for the slow editions of the libraries.
process.env['NODE_ENV'] = 'production';
const ROUNDS = 8;
/** These let the browser compile what it runs. */
const WARM_UP = 4;
const SWITCHES = 20;
/** By then what a page does after it shows is done, too. */
const SETTLED_MS = 60;

const serve = (outDir: string, backend?: string): Promise<PreviewServer> =>
  preview({
    configFile: false,
    logLevel: 'error',
    build: { outDir },
    preview: {
      host: '127.0.0.1',
      port: 0,
      ...(backend && {
        proxy: { '/api': { target: backend, ws: true, rewrite: (path) => path.replace(/^\/api/, '') } },
      }),
    },
  });

type Place = [hash: string, title: string];

/** A tab that goes to and fro between two pages, named by address and title. */
async function openPages(browser: Browser, server: PreviewServer, places: [Place, Place], drawn?: Drawn) {
  const tab = await browser.newPage({ viewport: { width: 1280, height: 820 } });
  // Not somebody's first start, which leads through the set-up.
  await tab.addInitScript(() => localStorage.setItem('ondrelle.setup.complete.v1', '1'));
  if (drawn) await tab.addInitScript((pages) => Object.assign(window, { drawnPages: pages }), drawn.pages);
  await tab.goto(server.resolvedUrls!.local[0]! + places[0][0]);
  if (drawn) await tab.addStyleTag({ content: drawn.styles });
  await tab.getByRole('heading', { name: places[0][1], level: 1 }).waitFor();
  const session = await tab.context().newCDPSession(tab);
  // The clock would count the wait for the next frame, and whatever else runs on the machine.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const worked = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  };

  /** Gives how long the page has worked for each change, in milliseconds. */
  async function costOfSwitch(switches = SWITCHES) {
    const before = await worked();
    await tab.evaluate(
      async ([pages, times, settled]) => {
        const wait = (ms?: number) => new Promise((done) => setTimeout(done, ms));
        for (let time = 1; time <= times; time++) {
          const [address, heading] = pages[time % 2]!;
          location.hash = address;
          do await wait();
          while (document.querySelector('h1')?.textContent !== heading);
          await wait(settled);
        }
      },
      [places, switches, SETTLED_MS] as const,
    );
    return ((await worked()) - before) / switches;
  }
  return { tab, costOfSwitch };
}

interface Drawn {
  pages: Record<string, string>;
  styles: string;
}

/** What the studio's two pages draw once they stand. */
async function drawnBy({ tab, costOfSwitch }: Awaited<ReturnType<typeof openPages>>): Promise<Drawn> {
  const pages: string[] = [];
  for (let page = 0; page < 2; page++) {
    await tab.waitForLoadState('networkidle');
    // All but the navigation, which stays.
    const parts = tab.locator('div:has(> [data-slot=workspace-content]) > :not(aside:has(nav))');
    pages.push((await parts.evaluateAll((all) => all.map((part) => part.outerHTML))).join(''));
    await costOfSwitch(1);
  }
  const styles = await tab.evaluate(() =>
    Array.from(document.styleSheets, ({ cssRules }) => Array.from(cssRules, ({ cssText }) => cssText).join('\n')),
  );
  return { pages: { One: pages[0]!, Two: pages[1]! }, styles: styles.join('\n') };
}

figure('switching between workspaces, against the router alone with the same elements', { atMost: 2 }, async () => {
  const speech = await startSpeech();
  const outDir = await mkdtemp(join(tmpdir(), 'ondrelle-pages-'));
  await build({
    root: 'tests/support/page/two-pages',
    configFile: 'vite.config.ts',
    logLevel: 'error',
    build: { outDir, emptyOutDir: true },
  });
  const servers = await Promise.all([serve(outDir), serve('dist/page', speech.url)]);
  const browser = await chromium.launch({ executablePath: chromiumPath!, args: chromiumArgs });
  try {
    const titles = ['Voice cloning', 'General'] as const;
    const studio = await openPages(browser, servers[1], [
      ['#/clone', titles[0]],
      ['#/settings/general', titles[1]],
    ]);
    const drawn = await drawnBy(studio);
    const bare = await openPages(
      browser,
      servers[0],
      [
        ['#/One', titles[0]],
        ['#/Two', titles[1]],
      ],
      drawn,
    );
    const own: number[] = [];
    const alone: number[] = [];
    for (let round = 0; round < WARM_UP + ROUNDS; round++) {
      const costs = [await studio.costOfSwitch(), await bare.costOfSwitch()] as const;
      if (round < WARM_UP) continue;
      own.push(costs[0]);
      alone.push(costs[1]);
    }
    // Whatever else the machine does only ever adds to the work.
    const [least, leastAlone] = [Math.min(...own), Math.min(...alone)];
    console.log(`a switch is ${least.toFixed(1)} ms of work, the elements alone ${leastAlone.toFixed(1)} ms`);
    return least / leastAlone;
  } finally {
    await browser.close();
    await Promise.all([...servers.map((server) => server.close()), rm(outDir, { recursive: true, force: true })]);
  }
});
