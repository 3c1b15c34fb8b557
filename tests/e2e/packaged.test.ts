import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';
import { makeCertificate, type Certificate } from '#tests/support/first-start/certificate.ts';
import { linuxRelease, startReleases, type ReleaseService } from '#tests/support/outside/releases.ts';
import { tinyPackage } from '#tests/support/tiny-package.ts';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { makePackage } from '../../scripts/package/make-package.mjs';

let folder: string;
let certificate: Certificate;
let service: ReleaseService;
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'ondrelle-release-'));
  certificate = makeCertificate(folder);
  service = await startReleases(certificate);
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true });
});

function packageOf(version: string): string {
  const facts = { version, releases: service.addresses };
  return (makePackage as (folder: string, facts: object) => { file: string })(folder, facts).file;
}

/** Starts version 1.0.0 as somebody has installed it, and has it restart into the published one. */
async function updateApp() {
  const place = mkdtempSync(join(folder, 'applications-'));
  const program = join(place, 'Ondrelle.AppImage');
  cpSync(packageOf('1.0.0'), program);
  const env = { ONDRELLE_SKIP_BACKEND: '1', NODE_EXTRA_CA_CERTS: certificate.file };
  const app = await startApp({ program, env });
  const page = await app.page();
  expect(await versionOf(page)).toBe('1.0.0');
  expect(await app.launch('--ondrelle-check-updates')).toBe(0);
  await page.getByText('News of 1.1.0').waitFor();
  await page.getByRole('button', { name: 'Restart to update' }).click();
  return { place, page: await app.nextPage() };
}
const versionOf = (page: Page) => page.evaluate(() => window.ondrelle.app.version);

test('an installed application updates itself', async () => {
  service.releases = [linuxRelease('1.1.0', readFileSync(packageOf('1.1.0')))];
  const { page, place } = await updateApp();
  expect(await versionOf(page)).toBe('1.1.0');
  // Nothing is kept of the old version once the new one has come up.
  await expect.poll(() => readdirSync(place)).toEqual(['Ondrelle.AppImage']);
});

test('when the new version does not start, the old one comes back and tells so', async () => {
  service.releases = [linuxRelease('1.1.0', tinyPackage('1.1.0', 'throw new Error("broken")'))];
  const { page } = await updateApp();
  expect(await versionOf(page)).toBe('1.0.0');
  expect(await page.evaluate(() => window.ondrelle.updates.getState())).toMatchObject({
    errorKind: 'not-applied',
    error: 'Version 1.1.0 did not start, so 1.0.0 has taken its place again.',
  });
});
