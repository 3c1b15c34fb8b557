import { spawnSync } from 'node:child_process';
import { existsSync, linkSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { tinyPackage } from '#tests/support/tiny-package.ts';

const says = (text: string) => `console.log(${JSON.stringify(text)}, ...process.argv.slice(2));`;

let folder: string;
let file: string;
let previous: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'ondrelle packaged-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  mkdirSync(join(folder, 'apps'));
  file = join(folder, 'apps/Ondrelle.AppImage');
  previous = join(folder, 'apps/.Ondrelle.AppImage.previous');
});

const put = (path: string, bytes: Buffer) => writeFileSync(path, bytes, { mode: 0o755 });
const versions = () => readdirSync(join(folder, '.cache/Ondrelle/versions'));

function start(args: readonly string[] = [], program = file) {
  const { status, stdout, stderr } = spawnSync(program, args, {
    encoding: 'utf8',
    // Without a screen no dialog waits for an answer.
    env: { ...process.env, HOME: folder, XDG_CACHE_HOME: undefined, DISPLAY: undefined, WAYLAND_DISPLAY: undefined },
  });
  return { status, stdout: stdout.trim(), stderr: stderr.trim() };
}

test('starts through a link, with its arguments, and mends a copy that has lost something', () => {
  put(file, tinyPackage('1.0.0', says('old')));
  const link = join(folder, 'ondrelle');
  symlinkSync(file, link);
  expect(start(['a b', '--c'], link)).toEqual({ status: 0, stdout: 'old a b --c', stderr: '' });
  rmSync(join(folder, '.cache/Ondrelle/versions', versions()[0]!, 'resources'), { recursive: true });
  expect(start()).toMatchObject({ status: 0, stdout: 'old' });

  put(file, tinyPackage('1.1.0', says('new')));
  expect(start()).toMatchObject({ stdout: 'new' });
  expect(versions()).toEqual([expect.stringMatching(/^1\.1\.0-/)]);
});

test('a damaged file says so and runs nothing', () => {
  const bytes = tinyPackage('1.0.0', says('old'));
  bytes[bytes.length - 20]! ^= 1;
  put(file, bytes);
  const { status, stdout, stderr } = start();
  expect({ status, stdout }).toEqual({ status: 1, stdout: '' });
  expect(stderr).toContain('This file is damaged');
});

const ended = tinyPackage('1.1.0', 'process.exit(0)');
test.each([
  ['throws at its start', tinyPackage('1.1.0', 'throw new Error()')],
  ['is killed before it has come up', tinyPackage('1.1.0', 'process.kill(process.pid, "SIGKILL")')],
  ['is damaged', ended.subarray(0, ended.length - 20)],
])('a new version that %s makes room for the one before it', (_, bytes) => {
  put(previous, tinyPackage('1.0.0', says('old')));
  put(file, bytes);
  expect(start(['a b'])).toMatchObject({ status: 0, stdout: 'old a b' });
  expect(existsSync(previous)).toBe(false);
  expect(start()).toMatchObject({ status: 0, stdout: 'old', stderr: '' });
});

test('a new version stays once it has come up, whatever ends it, and so does one that was left in good order', () => {
  put(previous, tinyPackage('1.0.0', says('old')));
  put(file, ended);
  expect(start()).toMatchObject({ status: 0, stdout: '' });
  expect(existsSync(previous)).toBe(true);

  const up = `require('node:fs').rmSync(process.env.APPIMAGE.replace(/([^/]*)$/, '.$1.previous')); process.exit(3)`;
  put(file, tinyPackage('1.1.0', up));
  expect(start()).toMatchObject({ status: 3, stdout: '' });
});

test('an update that was cut off before it replaced anything leaves no trace', () => {
  put(file, tinyPackage('1.0.0', `${says('old')} process.exitCode = 4`));
  linkSync(file, previous);
  expect(start()).toMatchObject({ status: 4, stdout: 'old' });
  expect(existsSync(previous)).toBe(false);
});
