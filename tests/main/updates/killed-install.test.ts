import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { PackagedFileUpdater } from '#main/updates/packaged-file-updater.ts';
import { tinyPackage } from '#tests/support/tiny-package.ts';

/** From the given step on nothing reaches the disk any more, as if the process had been killed. */
const disk = vi.hoisted(() => ({ stepsLeft: Infinity, knowsLinks: true }));
vi.mock('node:fs', async (importOriginal) => {
  const fs = await importOriginal<typeof import('node:fs')>();
  const killable = <Args extends unknown[]>(work: (...args: Args) => void, possible = () => true) =>
    function step(...args: Args) {
      if (disk.stepsLeft-- <= 0) throw new Error('killed');
      if (!possible()) throw new Error('This disk knows no second name for a file');
      work(...args);
    };
  return {
    ...fs,
    rmSync: killable(fs.rmSync),
    linkSync: killable(fs.linkSync, () => disk.knowsLinks),
    copyFileSync: killable(fs.copyFileSync),
    renameSync: killable(fs.renameSync),
  };
});

const OLD = tinyPackage('1.0.0', 'console.log("old")');
const NEW = tinyPackage('1.1.0', 'console.log("new")');

test.each([
  ['', true, ['old', 'old', 'old', 'new']],
  [', on a disk without links', false, ['old', 'old', 'old', 'old', 'old', 'new']],
])('an update that is killed at whatever step leaves an application that starts%s', async (_, knowsLinks, versions) => {
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-killed-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const started: string[] = [];
  for (const steps of versions.keys()) {
    const apps = join(folder, String(steps));
    const file = join(apps, 'Ondrelle.AppImage');
    const payload = join(apps, 'Ondrelle-1.1.0-linux-x64.AppImage');
    mkdirSync(apps);
    writeFileSync(file, OLD, { mode: 0o755 });
    writeFileSync(payload, NEW, { mode: 0o755 });
    const updater = new PackagedFileUpdater(file);
    Object.assign(disk, { stepsLeft: steps, knowsLinks });
    await updater.install(payload).catch(() => {});
    disk.stepsLeft = Infinity;
    const { status, stdout } = spawnSync(file, { encoding: 'utf8', env: { ...process.env, HOME: folder } });
    started.push(status === 0 ? stdout.trim() : `ended with ${status}`);
  }
  expect(started).toEqual(versions);
});
