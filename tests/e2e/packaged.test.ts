/*
 * Builds real packages, publishes them on a local release service and lets an installed 1.0.0
 * update itself to 1.1.0. packageOf makes the files, findUpdate starts the old version until it
 * tells of the new one, and updateApp presses the restart and returns the page that comes up next.
 * Certificate, folder and service are shared by all tests, and each test sets service.releases
 * before it starts an app. The cases are success, two ways of failing, and a Debian package that
 * needs leave.
 */
import { execFileSync } from 'node:child_process';
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '#shell/chromium/find-browser.ts';
import { startApp } from '#tests/support/app.ts';
import { makeCertificate, type Certificate } from '#tests/support/first-start/certificate.ts';
import { pressLast } from '#tests/support/last-press.ts';
import { linuxRelease, startReleases, type ReleaseService } from '#tests/support/outside/releases.ts';
import { tinyPackage } from '#tests/support/tiny-package.ts';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { makePackage } from '../../scripts/package/make-package.mjs';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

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

type MakePackage = (folder: string, facts: object) => { files: [string, string] };

function packageOf(version: string, { debian = false } = {}): string {
  // It speaks with the service that is built here already: packing that takes long.
  const facts = { version, releases: service.addresses, debian, speech: false };
  // makePackage returns a pair of files: the second is the Debian package, the first the AppImage.
  return (makePackage as MakePackage)(folder, facts).files[debian ? 1 : 0];
}

/** Starts version 1.0.0 as somebody has installed it, and has it restart into the published one. */
async function updateApp(browserFails = false) {
  // A fresh folder for each call, so that its listing later shows exactly what an update has left
  // behind.
  const place = mkdtempSync(join(folder, 'applications-'));
  const program = join(place, 'Ondrelle.AppImage');
  cpSync(packageOf('1.0.0'), program);
  const browser = join(place, 'browser');
  // The browser fails only while the .trial file lies beside the program. The old version starts
  // before that file exists and so gets its window, the new one on trial does not, and the old one
  // can open a window again once the file is gone.
  const fault = browserFails ? `[ -e '${place}/.Ondrelle.AppImage.trial' ] && exit 1` : '';
  // A script in place of the browser: it applies the fault, if any, and then becomes the real
  // browser with the same arguments.
  writeFileSync(browser, `#!/bin/sh\n${fault}\nexec '${findBrowser(undefined)}' "$@"`, { mode: 0o755 });
  const { app, page } = await findUpdate(program, { ONDRELLE_BROWSER: browser });
  await pressLast(page.getByRole('button', { name: 'Restart to update' }));
  return { place, page: await app.nextPage() };
}

async function findUpdate(program: string, env: Record<string, string> = {}) {
  const backend = JSON.stringify([process.execPath, SPEECH]);
  // The extra certificate is needed for Node.js to accept the release service's HTTPS, whose
  // certificate the test made itself.
  const outside = { KESTRANE_BACKEND_CMD: backend, NODE_EXTRA_CA_CERTS: certificate.file };
  const app = await startApp({ program, env: { ...outside, ...env } });
  const page = await app.page();
  expect(await versionOf(page)).toBe('1.0.0');
  // A second launch with this flag ends with 0, and the news then appears in the page of the app
  // already running.
  expect(await app.launch('--ondrelle-check-updates')).toBe(0);
  await page.getByText('News of 1.1.0').waitFor();
  return { app, page };
}
const versionOf = (page: Page) => page.evaluate(() => window.ondrelle.app.version);

test('an installed application updates itself', async () => {
  service.releases = [linuxRelease('1.1.0', readFileSync(packageOf('1.1.0')))];
  const { page, place } = await updateApp();
  expect(await versionOf(page)).toBe('1.1.0');
  // Nothing is kept of the update once the new one has come up.
  await expect.poll(() => readdirSync(place)).toEqual(['Ondrelle.AppImage', 'browser']);
});

// The packages are given as functions, since this table is read before beforeAll has set the
// folder they are built in. The first fails in its own code; the second is sound but meets the
// failing browser.
test.each([
  ['throws', false, () => tinyPackage('1.1.0', 'throw new Error("broken")')],
  ['gets no window', true, () => readFileSync(packageOf('1.1.0'))],
])('when the new version %s, the old one goes on and tells so', async (_, browserFails, bytes) => {
  service.releases = [linuxRelease('1.1.0', bytes())];
  const { page } = await updateApp(browserFails);
  expect(await versionOf(page)).toBe('1.0.0');
  expect(await page.evaluate(() => window.ondrelle.updates.getState())).toMatchObject({
    errorKind: 'taken-back',
    availableVersion: '1.1.0',
    releasesPage: `${service.addresses.downloads}/halvorn/Ondrelle/releases`,
  });
});

test('a Debian package is updated once somebody has given leave, and goes on as it is without', async () => {
  const bytes = readFileSync(packageOf('1.1.0', { debian: true }));
  service.releases = [linuxRelease('1.1.0', bytes, { extension: '.deb' })];
  const system = mkdtempSync(join(folder, 'system-'));
  // Extracting needs no administrator rights and registers nothing with the system, so the package
  // can be laid out in a folder of the test.
  execFileSync('dpkg-deb', ['--extract', packageOf('1.0.0', { debian: true }), system]);
  const { app, page } = await findUpdate(join(system, 'usr/bin/ondrelle'));
  // Puts an executable script into the app's own bin folder, where pkexec and apt-get are
  // replaced. Writing the same name again changes its behaviour while the app runs.
  const standIn = (name: string, script: string) =>
    writeFileSync(join(app.folders.root, 'bin', name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  const restart = page.getByRole('button', { name: 'Restart to update' });

  // pkexec ends with 126 when the question for leave is dismissed, which the app must tell apart
  // from a failed installation.
  standIn('pkexec', 'exit 126');
  await restart.click();
  await page.getByText('The update could not be installed').waitFor();
  const told = { errorKind: 'install', error: 'Nobody has given leave to install the update' };
  expect(await page.evaluate(() => window.ondrelle.updates.getState())).toMatchObject(told);

  await page.getByRole('button', { name: 'Retry' }).click();
  // Leave is given now: the command is run just as it was handed over.
  standIn('pkexec', 'exec "$@"');
  // The empty loop leaves the last argument in file: of install -y /x/new.deb it keeps /x/new.deb.
  // That package is then extracted over the folder the app was started from.
  standIn('apt-get', `for file; do :; done; exec dpkg-deb --extract "$file" '${system}'`);
  await pressLast(restart);
  expect(await versionOf(await app.nextPage())).toBe('1.1.0');
});
