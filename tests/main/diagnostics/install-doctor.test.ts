import { expect, test, vi } from 'vitest';
import {
  collectFaultFacts,
  collectTrustFacts,
  mountIsNoexec,
  parseWindowsFault,
  parseWindowsTrust,
  programBasename,
  runProbe,
} from '#main/diagnostics/install-doctor.ts';

const readSmartAppControl = () => Promise.resolve('on' as const);

test('Windows: state and probe answer side by side, and either may fail', async () => {
  const run = vi.fn<typeof runProbe>(() =>
    Promise.resolve('{"blocked":"_C.pyd","antivirus":[],"signature":"NotSigned"}'),
  );
  const input = { platform: 'win32', program: String.raw`C:\r\python.exe`, runtimeRoot: String.raw`C:\r` } as const;
  expect(await collectTrustFacts({ ...input, readSmartAppControl, run })).toEqual({
    smartAppControl: 'on',
    blockedFiles: ['_C.pyd'],
    signature: 'NotSigned',
  });
  expect(run.mock.calls[0]![2].env).toMatchObject({
    OD_PROBE_PROGRAM: input.program,
    OD_PROBE_RUNTIME: input.runtimeRoot,
  });
  const fail = () => Promise.reject(new Error('no'));
  expect(await collectTrustFacts({ ...input, readSmartAppControl: fail, run: fail })).toEqual({
    smartAppControl: 'unknown',
  });
});

test('names are distinct, at most five, and never anything but names', () => {
  const blocked = ['a', 'a', '', 3, 'b', 'c', 'd', 'e', 'f'];
  expect(parseWindowsTrust(JSON.stringify({ blocked, antivirus: null }))).toEqual({
    blockedFiles: ['a', 'b', 'c', 'd', 'e'],
  });
  expect(parseWindowsTrust('not JSON')).toEqual({});
});

test('Linux: a program on a mount that forbids running programs', async () => {
  const mounts = [
    '22 1 8:1 / / rw,relatime shared:1 - ext4 /dev/a rw',
    '30 22 8:2 / /home rw,noexec shared:2 - ext4 /dev/b rw',
    String.raw`31 22 8:3 / /media/my\040disk rw,noexec - vfat /dev/c rw`,
    '32 22 8:4 / /opt rw,noexec - ext4 /dev/d rw',
    '33 22 8:5 / /opt rw - ext4 /dev/e rw',
  ].join('\n');
  const found = ['/home/jane/python', '/media/my disk/x', '/homework/x', '/opt/x'].map((path) =>
    mountIsNoexec(mounts, path),
  );
  expect(found).toEqual([true, true, false, false]);
  expect(mountIsNoexec('', '/x')).toBeUndefined();
  const input = { platform: 'linux', readSmartAppControl, readMountInfo: () => Promise.resolve(mounts) } as const;
  expect(await collectTrustFacts({ ...input, program: '/home/jane/python' })).toEqual({ noexecMount: true });
  expect(await collectTrustFacts(input)).toEqual({});
});

test('Windows: the faulting module is asked for again when its record is late', async () => {
  const answers = ['', '{"module":"C:\\\\Windows\\\\nvcuda64.dll","version":"32.0.1","offset":"0x00AB"}'];
  const run = vi.fn<typeof runProbe>(() => Promise.resolve(answers.shift()!));
  const input = { platform: 'win32', run, retryDelayMs: 0, launchedAt: 5000.5 } as const;
  expect(await collectFaultFacts({ ...input, pid: 42 })).toEqual({
    faultingModule: 'nvcuda64.dll',
    faultingModuleVersion: '32.0.1',
    faultOffset: '0x00ab',
  });
  expect(run.mock.calls[0]![2].env).toMatchObject({ OD_PROBE_PID: '42', OD_PROBE_SINCE_MS: '4000' });
  expect(await collectFaultFacts({ ...input, pid: undefined })).toEqual({});
});

test('only identifier-shaped facts of a fault survive', () => {
  expect(parseWindowsFault(JSON.stringify({ module: 'a.dll', version: 'one two', offset: '12' }))).toEqual({
    faultingModule: 'a.dll',
  });
  expect(parseWindowsFault(JSON.stringify({ module: 'm'.repeat(81), version: '1' }))).toEqual({});
});

test('a probe gives its output, and fails on an exit code or a delay', async () => {
  const node = (script: string, timeoutMs = 4000) => runProbe(process.execPath, ['-e', script], { timeoutMs });
  expect(await node('console.log("é")')).toBe('é\n');
  await expect(node('process.exit(3)')).rejects.toThrow();
  await expect(node('setInterval(() => {}, 1000)', 100)).rejects.toThrow();
});

test("programs of other systems' paths are named too", () =>
  expect([String.raw`C:\a b\uv.exe`, '/opt/python'].map(programBasename)).toEqual(['uv.exe', 'python']));
