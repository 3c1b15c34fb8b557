import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

test('an installed application brings its own page and no developer tools, whatever the environment says', async () => {
  const script = join(import.meta.dirname, '../../scripts/installed.mjs');
  const env = { ONDRELLE_DEV_SERVER: 'http://127.0.0.1:9', ONDRELLE_SKIP_BACKEND: '1' };
  const app = await startApp({ script, env });
  const page = await app.page();
  expect(await page.evaluate(() => window.ondrelle.app.isDev)).toBe(false);
  expect(app.output()).toMatch(/backend root: .*\/installed\/resources \(packaged=true\)/);
  expect(await app.launch()).toBe(0);
  await app.quit();
});
