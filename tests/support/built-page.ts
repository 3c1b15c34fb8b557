import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { build, preview } from 'vite';
import { chromiumArgs, chromiumPath } from './chromium.ts';

/** Opens a page of `tests/support/page` as a release would have it, and closes everything after `work`. */
export async function withBuiltPage(name: string, work: (tab: Page, address: string) => Promise<void>): Promise<void> {
  // The test runner's own word would bring the libraries' development editions.
  process.env['NODE_ENV'] = 'production';
  const outDir = await mkdtemp(join(tmpdir(), `ondrelle-${name}-`));
  const page = { root: `tests/support/page/${name}`, logLevel: 'error' as const };
  await build({ ...page, configFile: 'vite.config.ts', build: { outDir, emptyOutDir: true } });
  const server = await preview({
    ...page,
    configFile: false,
    build: { outDir },
    preview: { host: '127.0.0.1', port: 0 },
  });
  const browser = await chromium.launch({ executablePath: chromiumPath!, args: chromiumArgs });
  try {
    const address = server.resolvedUrls!.local[0]!;
    const tab = await (await browser.newContext()).newPage();
    await tab.goto(address);
    await work(tab, address);
  } finally {
    await browser.close();
    await server.close();
    await rm(outDir, { recursive: true, force: true });
  }
}
