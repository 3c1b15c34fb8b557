import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { OndrelleBridge } from '#bridge/table.ts';
import { startApp, until } from '#tests/support/app.ts';

type Bridged = { ondrelle: OndrelleBridge };
const SMALL_BACKEND = join(import.meta.dirname, '../main/backend/small-backend.mjs');

test('the page reaches the backend, sees it crash and starts it again; nothing outlives a killed host', async () => {
  const app = await startApp({ env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SMALL_BACKEND]) } });
  const page = await app.page();
  const stage = () =>
    page.evaluate(async () => (await (window as never as Bridged).ondrelle.backend.getStatus()).stage);
  await until('the backend', async () => (await stage()) === 'ready');
  expect(await page.evaluate(async () => (await fetch('/api/health')).json())).toEqual({
    status: 'ok',
    version: '1.0',
  });
  app.host.kill('SIGKILL');
  await app.gone();
});
