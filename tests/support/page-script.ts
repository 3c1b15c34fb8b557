import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { build, type Rolldown } from 'vite';
import { expect } from 'vitest';

/**
 * A module of `tests/support/page` as one script, under a global name: means of the page that none of its own parts hand
 * out. Gives the way to run it in the application's window.
 */
export async function buildPageScript(file: string, name: string): Promise<(page: Page) => Promise<void>> {
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, lib: { entry: join(import.meta.dirname, 'page', file), formats: ['iife'], name } },
    define: { 'process.env.NODE_ENV': '"production"' },
  });
  const expression = (built as Rolldown.RolldownOutput[])[0]!.output[0].code;
  return async (page) => {
    const session = await page.context().newCDPSession(page);
    const { exceptionDetails } = await session.send('Runtime.evaluate', { expression });
    expect(exceptionDetails).toBeUndefined();
  };
}
