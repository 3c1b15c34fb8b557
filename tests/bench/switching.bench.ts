import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Browser } from 'playwright-core';
import { build, preview, type PreviewServer } from 'vite';
import { chromiumArgs, chromiumPath } from '#tests/support/chromium.ts';
import { figure, median } from '#tests/support/figure.ts';
import { startSpeech } from '#tests/support/speech.ts';

// The test runner asks for the slow editions of the libraries.
process.env['NODE_ENV'] = 'production';
const ROUNDS = 20;
/** These load both pages and let the browser compile what they run. */
const WARM_UP = 10;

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

/** A tab that goes to and fro between two pages, named by address and title. */
async function openPages(browser: Browser, server: PreviewServer, pages: [hash: string, title: string][]) {
  const tab = await browser.newPage({ viewport: { width: 1280, height: 820 } });
  // Not somebody's first start, which leads through the set-up.
  await tab.addInitScript(() => localStorage.setItem('ondrelle.setup.complete.v1', '1'));
  await tab.goto(server.resolvedUrls!.local[0]! + pages[0]![0]);
  await tab.getByRole('heading', { name: pages[0]![1], level: 1 }).waitFor();
  /** Gives the time from the change to the next frame with the new page. */
  return (round: number) =>
    tab.evaluate(
      async ([address, heading]) => {
        const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
        await new Promise((done) => setTimeout(done, 100));
        await frame();
        const start = performance.now();
        location.hash = address!;
        do await frame();
        while (document.querySelector('h1')?.textContent !== heading);
        return performance.now() - start;
      },
      pages[(round + 1) % pages.length]!,
    );
}

figure('switching between workspaces, against the router alone with two empty pages', { atMost: 4 }, async () => {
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
    const switchBare = await openPages(browser, servers[0], [
      ['#/One', 'One'],
      ['#/Two', 'Two'],
    ]);
    const switchStudio = await openPages(browser, servers[1], [
      ['#/clone', 'Voice cloning'],
      ['#/settings/general', 'General'],
    ]);
    const bare: number[] = [];
    const studio: number[] = [];
    for (let round = 0; round < WARM_UP + ROUNDS; round++) {
      const times = [await switchBare(round), await switchStudio(round)] as const;
      if (round < WARM_UP) continue;
      bare.push(times[0]);
      studio.push(times[1]);
    }
    console.log(`switching ${median(studio).toFixed(1)} ms, router alone ${median(bare).toFixed(1)} ms`);
    return median(studio) / median(bare);
  } finally {
    await browser.close();
    await Promise.all([...servers.map((server) => server.close()), rm(outDir, { recursive: true, force: true })]);
  }
});
