/*
 * Checks three decisions that depend on how the application was built: which distribution it
 * belongs to, whether it may update itself, and which bundled Python it starts. The first two are
 * plain functions of their input; the last reads a manifest from a temporary resources folder.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { applicationUpdatesUnsupportedReason, resolveDistributionTarget } from '#main/distribution.ts';
import { bundledPython } from '#main/runtime/bundled-runtime.ts';

test('a build names its distribution, or it is the direct one', () => {
  expect(['  snap-store ', '', undefined].map(resolveDistributionTarget)).toEqual(['snap-store', 'direct', 'direct']);
  // The second name is inherited by every plain object, so a simple property lookup would take it
  // for a known distribution.
  for (const unknown of ['flathub', 'toString']) {
    expect(() => resolveDistributionTarget(unknown)).toThrow(
      `Unsupported Ondrelle distribution: ${unknown}. Expected one of: direct, microsoft-store, snap-store, mac-app-store`,
    );
  }
});

test.each([
  ['development', { packaged: false, target: 'snap-store' }],
  ['store', { target: 'snap-store', disabled: true }],
  ['package-manager', { disabled: true }],
  ['no-update-config', { hasConfig: () => false }],
  [undefined, {}],
] as const)('updates are off because of %s', (reason, build) => {
  // Rows change only what they name, and several reasons can hold at once. An unpackaged
  // snap-store build says development, and a disabled store build says store, so the order of the
  // checks matters.
  const base = { packaged: true, target: 'direct', disabled: false, hasConfig: () => true } as const;
  expect(applicationUpdatesUnsupportedReason({ ...base, ...build })).toBe(reason);
});

test('the shipped interpreter is never looked for outside its folder', async () => {
  const resources = await mkdtemp(join(tmpdir(), 'ondrelle-'));
  try {
    const folder = join(resources, 'python-runtime');
    await mkdir(join(folder, 'bin'), { recursive: true });
    await writeFile(join(folder, 'bin/python3'), '');
    // This file really exists, so a path to it is refused for where it lies and not because it is
    // missing.
    await writeFile(join(resources, 'evil'), '');
    const manifest = (python: unknown) =>
      writeFile(join(folder, 'manifest.json'), JSON.stringify({ schemaVersion: 1, python }));

    await manifest('bin/python3');
    expect(bundledPython(resources)).toBe(join(folder, 'bin/python3'));
    // In turn: a way out by a relative path, the folder itself, a file that isn't there, and an
    // absolute path.
    for (const python of ['../evil', '.', 'bin/missing', join(resources, 'evil')]) {
      await manifest(python);
      expect(() => bundledPython(resources)).toThrow('Invalid bundled Python executable');
    }
    await manifest(3);
    expect(() => bundledPython(resources)).toThrow('Invalid bundled Python manifest');
  } finally {
    await rm(resources, { recursive: true });
  }
});
