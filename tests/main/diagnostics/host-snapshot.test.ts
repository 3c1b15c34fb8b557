/*
 * Tests which traits of a path are flagged as risky, how the graphics device is described, and
 * that a snapshot of the host comes about even when parts of it can't be found out.
 */
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { collectHostSnapshot, describeGpu, pathRiskFlags } from '#main/diagnostics/host-snapshot.ts';

// The Windows folder names count on Windows only, so the last path gets no flag on Linux.
test.each<[string, NodeJS.Platform, string[]]>([
  ['/home/jane/OneDrive - Work/runtime', 'linux', ['onedrive', 'spaces']],
  ['C:\\Users\\Jörg\\runtime', 'win32', ['non-ascii']],
  ['C:\\Windows\\System32\\x', 'win32', ['system32']],
  ['C:\\Program Files (x86)\\x', 'win32', ['spaces', 'program-files']],
  [`\\\\server\\${'x'.repeat(180)}`, 'win32', ['network-share', 'long-path']],
  ['/opt/windows/system32/x', 'linux', []],
])('%s on %s: %o', (path, platform, flags) => expect(pathRiskFlags(path, platform)).toEqual(flags));

test('the device in use is named, and one that is slow to answer is unknown', async () => {
  const devices = [
    { vendorId: 0x8086, deviceId: 0x1, active: false },
    { vendorId: 0x10de, deviceId: 0x2684, driverVersion: '550.1', active: true },
  ];
  // The active device wins although it comes second.
  expect(describeGpu(devices)).toBe('vendor 0x10de device 0x2684 driver 550.1');
  expect(describeGpu([])).toBeNull();
  const snapshot = await collectHostSnapshot({
    project: join(tmpdir(), 'not/there/yet'),
    interpreter: process.execPath,
    findUv: () => Promise.reject(new Error('no')),
    gpu: () => new Promise(() => {}),
  });
  // The gpu question never settles and the search for uv fails. Both become null, which means
  // unknown and not absent. Free space is found although the project folder doesn't exist yet.
  expect(snapshot).toMatchObject({ gpu: null, runtime: { pythonPresent: true, uvPresent: null } });
  expect(snapshot.diskFreeGb).toBeGreaterThan(0);
});
