import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { makePackage } from '../../scripts/package/make-package.mjs';

test('the application starts from its one file', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-release-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { file } = (makePackage as (folder: string, facts: object) => { file: string })(folder, { version: '1.2.3' });
  const app = await startApp({ program: file, env: { ONDRELLE_SKIP_BACKEND: '1' } });
  const page = await app.page();
  expect(await page.evaluate(() => window.ondrelle.app.version)).toBe('1.2.3');
  expect(await app.launch()).toBe(0);
  await app.quit();
});
