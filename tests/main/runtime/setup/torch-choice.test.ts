/*
 * Covers which build of torch a machine gets, how that choice is kept in a settings file, when the
 * CPU build is offered instead, and which servers downloads use. The resolver weighs platform,
 * architecture, the KESTRANE_TORCH_VARIANT setting and a driver check. Its "explicit" flag matters
 * later, because an explicit choice suppresses the offer. Probes, the driver check and the
 * resolver are passed in as functions, so no test depends on the real machine or network.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { effectiveRegion, runtimeDownloadEnv } from '#main/runtime/download/region.ts';
import { resolveTorchVariant } from '#main/runtime/install/torch-variant.ts';
import { cpuSetupOffered } from '#main/runtime/setup/cpu-offer.ts';
import {
  applySavedTorchVariant,
  rememberTorchVariant,
  saveTorchVariant,
} from '#main/runtime/setup/saved-torch-choice.ts';
import type { InstallFailureCode } from '#shared/wire/backend.ts';

let folder: string;
beforeAll(() => void (folder = mkdtempSync(join(tmpdir(), 'torch-choice-'))));
afterAll(() => rmSync(folder, { recursive: true }));

// On Linux x64 the driver check alone turns cpu into default, while on Windows arm64 the answer is
// cpu even with a driver. A requested value is trimmed and its case ignored, as ' CPU ' shows. On
// darwin a request may be marked explicit, yet the build stays default.
test.each([
  ['linux', 'x64', '', false, { variant: 'cpu', explicit: false }],
  ['linux', 'x64', '', true, { variant: 'default', explicit: false }],
  ['linux', 'arm64', '', false, { variant: 'default', explicit: false }],
  ['win32', 'x64', ' CPU ', true, { variant: 'cpu', explicit: true }],
  ['win32', 'arm64', '', true, { variant: 'cpu', explicit: false }],
  ['darwin', 'arm64', 'CPU', false, { variant: 'default', explicit: true }],
  ['darwin', 'arm64', 'rocm', false, { variant: 'default', explicit: false }],
  ['linux', 'x64', 'rocm', true, { variant: 'rocm', explicit: true }],
] as const)('%s on %s, asked for "%s", driver %s', (platform, arch, asked, driver, choice) => {
  expect(resolveTorchVariant({ platform, arch, env: { KESTRANE_TORCH_VARIANT: asked } }, () => driver)).toEqual(choice);
});

test('a machine that can’t have the build that was asked for says so', () => {
  const machine = { platform: 'win32', arch: 'arm64', env: { KESTRANE_TORCH_VARIANT: 'rocm' } } as const;
  expect(() => resolveTorchVariant(machine)).toThrow('Windows ROCm requires Windows x64');
});

test('a choice outlives the launch, and the other settings of the file outlive the choice', () => {
  // The folder "shared" does not exist yet, so the first save has to create it.
  const file = join(folder, 'shared/env');
  const choiceAtNextStart = () => {
    const env: NodeJS.ProcessEnv = {};
    applySavedTorchVariant(env, file);
    return env['KESTRANE_TORCH_VARIANT'];
  };
  expect(saveTorchVariant('cpu', file)).toBe(true);
  // Some editors still write letters as single bytes.
  const others = 'HF_TOKEN=secret # für mich\n\n';
  // The file now holds two choices. The later one wins, and its export prefix, spaces around the
  // sign, quotes, capitals and trailing comment must all be coped with.
  const text = `${others}${readFileSync(file, 'utf8')}export KESTRANE_TORCH_VARIANT = 'ROCm' # mine\n`;
  // As latin1 the ü becomes one byte that is not valid UTF-8. Rewriting the file through a UTF-8
  // string would damage it, so the check below compares the file as latin1.
  writeFileSync(file, text, 'latin1');
  expect(choiceAtNextStart()).toBe('rocm');
  // Saving replaces both earlier choices with a single line and leaves the other lines as they
  // were.
  saveTorchVariant('cpu', file);
  expect(readFileSync(file, 'latin1')).toBe(`${others}KESTRANE_TORCH_VARIANT=cpu\n`);

  const works = (variant?: string) =>
    rememberTorchVariant({ platform: 'linux', env: { KESTRANE_TORCH_VARIANT: variant } }, file);
  // A launch without a variant leaves the saved one alone. 'rocm' overwrites it, and 'default'
  // removes the line, since it needs no record.
  works();
  expect(choiceAtNextStart()).toBe('cpu');
  works('rocm');
  expect(choiceAtNextStart()).toBe('rocm');
  works('default');
  expect(readFileSync(file, 'latin1')).toBe(others);

  const given = { KESTRANE_TORCH_VARIANT: 'cuda' };
  applySavedTorchVariant(given, file);
  expect(given.KESTRANE_TORCH_VARIANT).toBe('cuda');
});

test('the smaller build is offered where it helps, and never against a choice', () => {
  const waiting = (silentSeconds: number) =>
    ({ stage: 'installing', failure: undefined, setupProgress: { completedDownloads: 0, silentSeconds } }) as const;
  const failed = (failure: InstallFailureCode) => ({ stage: 'setup_required', failure }) as const;
  // The stubbed resolver always answers default, so only the waiting time, the failure, the
  // explicit flag and the architecture can change the result. Waiting counts from 300 seconds on.
  const offered = (now: Parameters<typeof cpuSetupOffered>[1], { explicit = false, arch = 'x64' } = {}) =>
    cpuSetupOffered({ env: {}, platform: 'linux', arch }, now, () => ({ variant: 'default', explicit }));
  expect(offered(waiting(300))).toBe(true);
  expect(offered(waiting(299))).toBe(false);
  expect(offered(waiting(300), { explicit: true })).toBe(false);
  expect(offered(waiting(300), { arch: 'arm64' })).toBe(false);
  expect(offered(failed('RUNTIME_DOWNLOAD_INTERRUPTED'))).toBe(true);
  expect(offered(failed('DISK_FULL'))).toBe(false);
});

test('the region follows the faster way, and the user’s own settings stay', async () => {
  const sources = {
    regionProbe: 'direct',
    regionProbeMirror: 'mirror',
    packageIndexMirror: 'https://index/',
    interpreterMirror: 'https://python/',
  };
  const { signal } = new AbortController();
  // An undefined time means that the probe got no answer.
  const region = (direct?: number, mirror?: number) =>
    effectiveRegion('auto', sources, signal, async (url) => (url === 'direct' ? direct : mirror));
  // Against 100 for the direct way, a mirror at 81 is not faster by enough, but one at 80 is. A
  // single answer decides for its own side, and with no answer at all the mirrors are chosen.
  expect(await Promise.all([region(100, 81), region(100, 80), region(undefined, 80), region(100), region()])).toEqual([
    'global',
    'restricted',
    'restricted',
    'global',
    'restricted',
  ]);
  expect(await effectiveRegion('china', sources, signal, async () => 1)).toBe('china');
  // The given timeout of 60 stays, while the connect timeout, which was not given, is filled in
  // with 30.
  expect(runtimeDownloadEnv('china', sources, { env: { UV_HTTP_TIMEOUT: '60', UV_HTTP_RETRIES: '' } })).toEqual({
    UV_HTTP_TIMEOUT: '60',
    UV_HTTP_CONNECT_TIMEOUT: '30',
    UV_HTTP_RETRIES: '5',
    UV_INDEX_URL: 'https://index/',
    UV_PYTHON_INSTALL_MIRROR: 'https://python/',
  });
});
