import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { build, preview } from 'vite';
import { afterAll, beforeAll } from 'vitest';
import { chromiumArgs, chromiumPath } from '#tests/support/chromium.ts';
import { figure, median } from '#tests/support/figure.ts';

// The test runner's own word would bring the libraries' development editions.
process.env['NODE_ENV'] = 'production';

const ROUNDS = 20;
const taken = { rows: [] as number[], open: [] as number[], key: [] as number[] };
let outDir: string;

beforeAll(async () => {
  outDir = await mkdtemp(join(tmpdir(), 'ondrelle-list-'));
  const page = { root: 'tests/support/page/long-list', logLevel: 'error' as const };
  await build({ ...page, configFile: 'vite.config.ts', build: { outDir, emptyOutDir: true } });
  const server = await preview({
    ...page,
    configFile: false,
    build: { outDir },
    preview: { host: '127.0.0.1', port: 0 },
  });
  const browser = await chromium.launch({ executablePath: chromiumPath!, args: chromiumArgs });
  try {
    const tab = await browser.newPage();
    await tab.goto(server.resolvedUrls!.local[0]!);
    await tab.getByRole('button', { name: 'Voice' }).waitFor();
    // The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++) {
      const times = await tab.evaluate(async () => {
        const rest = () => new Promise((done) => setTimeout(done, 50));
        /** From just after one frame to the end of the next. */
        const untilShown = async (change: () => void) => {
          const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
          await rest();
          await frame();
          const start = performance.now();
          change();
          await frame();
          return performance.now() - start;
        };
        const plain = document.getElementById('plain')!;
        const rows = await untilShown(() => {
          for (let at = 0; at < 200; at++) {
            const row = document.createElement('div');
            row.textContent = `Voice number ${at}`;
            plain.append(row);
          }
        });
        plain.replaceChildren();
        const button = document.querySelector('button')!;
        const open = await untilShown(() => button.click());
        await rest();
        const key = [];
        for (let press = 0; press < 3; press++) {
          key.push(await untilShown(() => document.execCommand('insertText', false, String(press + 1))));
        }
        button.click();
        return { rows: [rows], open: [open], key };
      });
      if (round === 0) continue;
      taken.rows.push(...times.rows);
      taken.open.push(...times.open);
      taken.key.push(...times.key);
    }
  } finally {
    await browser.close();
    await server.close();
  }
});
afterAll(() => rm(outDir, { recursive: true, force: true }));

const against200Rows = (what: 'open' | 'key') => () => {
  console.log(`${median(taken[what]).toFixed(1)} ms, 200 plain rows ${median(taken.rows).toFixed(1)} ms`);
  return Promise.resolve(median(taken[what]) / median(taken.rows));
};
figure('opening a searchable list of 10,000, against inserting 200 plain rows', { atMost: 2 }, against200Rows('open'));
figure('a key press in a searchable list of 10,000, against the same', { atMost: 2 }, against200Rows('key'));
