import { cpSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startApp, until } from '#tests/support/app.ts';
import { makeCertificate } from '#tests/support/first-start/certificate.ts';
import { linuxRelease, startReleases } from '#tests/support/outside/releases.ts';
import { tinyPackage } from '#tests/support/tiny-package.ts';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { makePackage } from '../../scripts/package/make-package.mjs';

const packageOf = (folder: string, facts: object) =>
  (makePackage as (folder: string, facts: object) => { file: string })(folder, facts).file;

const versionOf = (page: Page) => page.evaluate(() => window.ondrelle.app.version);

test('an installed application updates itself, and goes back to what worked when the new version does not start', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-release-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const certificate = makeCertificate(folder);
  const service = await startReleases(certificate);
  onTestFinished(() => service.close());
  const releases = service.addresses;
  const [first, second] = ['1.0.0', '1.1.0'].map((version) => packageOf(folder, { version, releases }));
  service.releases = [linuxRelease('1.1.0', readFileSync(second!))];
  const program = join(folder, 'Ondrelle.AppImage');
  cpSync(first!, program);

  const app = await startApp({
    program,
    env: { ONDRELLE_SKIP_BACKEND: '1', NODE_EXTRA_CA_CERTS: certificate.file },
  });
  const page = await app.page();
  expect(await versionOf(page)).toBe('1.0.0');
  expect(await app.launch('--ondrelle-check-updates')).toBe(0);
  await page.getByText('News of 1.1.0').waitFor();
  await page.getByRole('button', { name: 'Restart to update' }).click();

  const updated = await app.nextPage();
  expect(await versionOf(updated)).toBe('1.1.0');
  service.releases.unshift(linuxRelease('1.2.0', tinyPackage('1.2.0', 'throw new Error("broken")')));
  expect(await app.launch('--ondrelle-check-updates')).toBe(0);
  await updated.getByRole('button', { name: 'Restart to update' }).click();
  await until('the end', () => updated.isClosed());

  const back = await app.nextPage();
  expect(await versionOf(back)).toBe('1.1.0');
  expect(await back.evaluate(() => window.ondrelle.updates.getState())).toMatchObject({
    errorKind: 'not-applied',
    error: 'Version 1.2.0 did not start, so 1.1.0 has taken its place again.',
  });
});
