/*
 * Runs small packaged applications as real processes and checks how a start deals with an update
 * lying beside the file. A test puts the current version at file and the update at next, starts
 * file, and judges by output, exit code and what remains in the folder. An update under trial
 * takes the place by renaming its trial file. If it fails, the old version runs and is told which
 * version was taken back.
 */
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { tinyPackage } from '#tests/support/tiny-package.ts';

const says = (text: string) => `console.log(${JSON.stringify(text)}, ...process.argv.slice(2));`;

let folder: string;
let file: string;
let next: string;
// The folder's name contains a space, so each start here also covers paths that need quoting. HOME
// points to this folder later, which keeps the unpacked versions inside it and lets one removal
// clear everything.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'ondrelle packaged-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  mkdirSync(join(folder, 'apps'));
  file = join(folder, 'apps/Ondrelle.AppImage');
  next = join(folder, 'apps/.Ondrelle.AppImage.next');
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
  // Damages the unpacked copy in the cache, not the packaged file, so the next start has to notice
  // the loss and unpack again.
  rmSync(join(folder, '.cache/Ondrelle/versions', versions()[0]!, 'resources'), { recursive: true });
  expect(start()).toMatchObject({ status: 0, stdout: 'old' });

  put(file, tinyPackage('1.1.0', says('new')));
  expect(start()).toMatchObject({ stdout: 'new' });
  // Only the unpacked 1.1.0 is left, so the start of a new version also removes the old one's
  // copy.
  expect(versions()).toEqual([expect.stringMatching(/^1\.1\.0-/)]);
});

test('a damaged file says so and runs nothing', () => {
  const bytes = tinyPackage('1.0.0', says('old'));
  // Flips a single bit near the end. The length stays the same, so only a check of the content can
  // notice it.
  bytes[bytes.length - 20]! ^= 1;
  put(file, bytes);
  const { status, stdout, stderr } = start();
  expect({ status, stdout }).toEqual({ status: 1, stdout: '' });
  expect(stderr).toContain('This file is damaged');
});

/** Says what it was started with, then does what the application's host does in a trial. */
const tried = (then: string, version = '1.1.0') =>
  tinyPackage(
    version,
    `const fs = require('node:fs');
     const { APPIMAGE: file, ONDRELLE_TRIAL_FOR: place } = process.env;
     const beside = (name) => file.replace(/([^/]*)$/, '.$1.' + name);
     ${says(version)} ${then}`,
  );
/**
 * The rename is what marks a trial as passed. Outside a trial place is undefined and nothing is
 * moved.
 */
const comesUp = 'if (place) fs.renameSync(beside("trial"), place);';
const tells = (version: string) => `console.log(${JSON.stringify(version)}, process.env.ONDRELLE_TAKEN_BACK ?? '');`;

test('an update that comes up takes the place, and its exit code is the one of this start', () => {
  put(file, tinyPackage('1.0.0', says('old')));
  put(next, tried(`${comesUp} process.exitCode = 3`));
  expect(start(['a b'])).toEqual({ status: 3, stdout: '1.1.0 a b', stderr: '' });
  expect(readdirSync(join(folder, 'apps'))).toEqual(['Ondrelle.AppImage']);
  expect(start()).toMatchObject({ stdout: '1.1.0' });
});

/**
 * Latin-1 maps each byte to one character and back, so the binary part survives the text
 * replacement. The shorter limit lets the hanging update be given up after seconds.
 */
const impatient = (bytes: Buffer) =>
  Buffer.from(bytes.toString('latin1').replace('longest_trial=180', 'longest_trial=2'), 'latin1');

// The second column is what the old version prints after its own name. A file of 5000 equal bytes
// names no version, so nothing is expected there.
test.each([
  ['throws at its start', '1.1.0', tinyPackage('1.1.0', 'throw new Error()')],
  ['ends without a word', '1.1.0', tinyPackage('1.1.0', 'process.exit(0)')],
  ['is killed', '1.1.0', tinyPackage('1.1.0', 'process.kill(process.pid, "SIGKILL")')],
  ['hangs', '1.1.0', tried('setInterval(() => {}, 1000)')],
  ['is no program', '', Buffer.alloc(5000, 7)],
  ['has a broken start', '1.1.0', Buffer.from('#!/bin/sh\nversion=1.1.0\nif then fi\n')],
  ['can not be unpacked', '1.1.0 This file is damaged', tried(comesUp).subarray(0, -20)],
])('the version before goes on when an update %s', (_, told, bytes) => {
  put(file, impatient(tinyPackage('1.0.0', tells('old'))));
  put(next, bytes);
  const { status, stdout } = start();
  // Only the last line counts, because an update such as the hanging one prints its own version
  // before the old one takes over.
  expect({ status, last: stdout.split('\n').at(-1) }).toEqual({
    status: 0,
    last: expect.stringMatching(`^old ?${told}`),
  });
  expect(readdirSync(join(folder, 'apps'))).toEqual(['Ondrelle.AppImage']);
  expect(start()).toMatchObject({ status: 0, stdout: 'old', stderr: '' });
});

test('an update of a file that was replaced by hand is dropped', () => {
  put(next, tried(comesUp));
  put(file, tinyPackage('1.2.0', says('newer')));
  // Dates the waiting update to one second after the epoch, so the file put there by hand is the
  // newer of the two.
  utimesSync(next, 1, 1);
  expect(start()).toMatchObject({ status: 0, stdout: 'newer' });
  expect(readdirSync(join(folder, 'apps'))).toEqual(['Ondrelle.AppImage']);
});

test('a trial that was cut off is tried once more, one that was ended on purpose at the next start', async () => {
  put(file, tinyPackage('1.0.0', tells('old')));
  const goesOn = tried('setInterval(() => {}, 1000)');
  const runs = async () => {
    // A detached child leads its own process group. The negative pid below then kills the starter
    // together with the trial it runs, as a power cut would.
    const running = spawn(file, {
      detached: true,
      env: { ...process.env, HOME: folder, XDG_CACHE_HOME: undefined },
    });
    const [words] = (await once(running.stdout, 'data')) as [Buffer];
    expect(words.toString()).toBe('1.1.0\n');
    return running;
  };
  put(next, goesOn);
  for (const _ of ['the first trial', 'the second one']) {
    const running = await runs();
    process.kill(-running.pid!, 'SIGKILL');
    await once(running, 'exit');
  }
  // Two trials were cut off, so the update is not tried a third time: the old version runs and is
  // told about 1.1.0.
  expect(start()).toMatchObject({ status: 0, stdout: 'old 1.1.0' });
  expect(readdirSync(join(folder, 'apps'))).toEqual(['Ondrelle.AppImage']);

  put(next, goesOn);
  const running = await runs();
  // Unlike the kill above, this signal goes to the starter alone and can be handled. The update
  // returns to its waiting name and stays available for the next start.
  running.kill('SIGTERM');
  await once(running, 'exit');
  expect(readdirSync(join(folder, 'apps'))).toEqual(['.Ondrelle.AppImage.next', 'Ondrelle.AppImage']);
});

test('whoever starts the application during a trial gets the version that comes out of it', async () => {
  put(file, tinyPackage('1.0.0', says('old')));
  // The delay keeps the first trial open while the second start arrives, which must wait for the
  // result and not run the old version.
  put(next, tried(`setTimeout(() => { ${comesUp} }, 500)`));
  const first = spawn(file, { env: { ...process.env, HOME: folder, XDG_CACHE_HOME: undefined } });
  await once(first.stdout, 'data');
  expect(start()).toMatchObject({ status: 0, stdout: '1.1.0' });
});
