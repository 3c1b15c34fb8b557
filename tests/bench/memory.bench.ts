import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { settingsNames, workspaceNames } from '#page/lib/pages/addresses.ts';
import { startApp, type App } from '#tests/support/app.ts';
import { figure } from '#tests/support/figure.ts';
import { processesWith } from '#tests/support/processes.ts';
import { modelFamilies } from '#shared/wire/models.ts';

const ADDRESSES = [
  ...workspaceNames,
  ...settingsNames.map((name) => `settings/${name}`),
  ...modelFamilies.map((family) => `settings/models/${family}`),
];
const START = '#/';
/** By then a page has asked for all that it shows. */
const SETTLED_MS = 700;

/** What a process alone holds, in megabytes. */
function heldBy(pid: number): number {
  const kept = readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8').matchAll(/^Private_\w+:\s+(\d+) kB/gm);
  return Array.from(kept, ([, size]) => Number(size)).reduce((sum, size) => sum + size, 0) / 1024;
}

async function memoryOf(app: App, page: Page): Promise<{ host: number; page: number }> {
  const session = await page.context().newCDPSession(page);
  // What only waits to be collected isn't held. Each round lets go of what the one before has freed.
  for (let round = 0; round < 3; round++) {
    await session.send('HeapProfiler.collectGarbage');
    await sleep(500);
  }
  await session.detach();
  const renderers = processesWith(app.folders.root).filter(({ command }) => command.includes('--type=renderer'));
  return { host: heldBy(app.host.pid!), page: Math.max(...renderers.map(({ pid }) => heldBy(pid))) };
}

figure('memory of page and host once every page was open, against before', { atMost: 1.3 }, async () => {
  const app = await startApp();
  const page = await app.page();
  const open = async (address: string) => {
    await page.evaluate((hash) => void (location.hash = hash), address);
    await sleep(SETTLED_MS);
  };
  await open(START);
  await sleep(3000);
  const before = await memoryOf(app, page);
  for (const address of ADDRESSES) await open(`#/${address}`);
  await open(START);
  const after = await memoryOf(app, page);
  const told = (what: 'host' | 'page') => `${what} ${before[what].toFixed()} MB, then ${after[what].toFixed()} MB`;
  console.log(`${told('page')}; ${told('host')}`);
  return (after.page + after.host) / (before.page + before.host);
});
