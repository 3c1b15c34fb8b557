import { expect, test } from 'vitest';
import { plannedWheels } from '#main/runtime/download/prefetch/plan.ts';
import { wheelMatchesHost } from '#main/runtime/download/prefetch/wheel-tags.ts';
import { prefetchConnections } from '#main/runtime/download/wheel-prefetch.ts';

const linux = { platform: 'linux', arch: 'x64', pythonMinor: 12 } as const;

test.each([
  ['a-1-py3-none-any', true],
  ['a-1-cp312-cp312-manylinux_2_17_x86_64.manylinux2014_x86_64', true],
  ['a-1-1build-cp311-abi3-linux_x86_64', true],
  ['a-1-cp313-abi3-linux_x86_64', false],
  ['a-1-cp311-cp311-linux_x86_64', false],
  ['a-1-cp312-cp312-manylinux_2_17_aarch64', false],
  ['a-1-cp312-cp312-musllinux_1_2_x86_64', false],
  ['a-1-cp312-cp312-win_amd64', false],
  ['a-py3-none-any', false],
])('%s.whl fits a machine with Linux: %s', (name, fits) => {
  expect(wheelMatchesHost(`${name}.whl`, linux)).toBe(fits);
});

test('other systems take their own packages', () => {
  const fits = (tag: string, platform: NodeJS.Platform, arch: string) =>
    wheelMatchesHost(`a-1-py3-none-${tag}.whl`, { platform, arch, pythonMinor: 11 });
  expect(fits('win_amd64', 'win32', 'arm64')).toBe(true);
  expect(fits('win_arm64', 'win32', 'arm64')).toBe(false);
  expect(fits('macosx_11_0_universal2', 'darwin', 'arm64')).toBe(true);
  expect(fits('macosx_11_0_arm64', 'darwin', 'x64')).toBe(false);
});

test('packages are planned only when it is certain which file uv takes', () => {
  const wheel = (file: string, size?: number) =>
    `    { url = "https://files.test/${file}", hash = "sha256:${'a'.repeat(64)}"${size ? `, size = ${size}` : ''} },`;
  const large = 64 * 1024 * 1024;
  const block = (name: string, ...wheels: string[]) => [
    '[[package]]',
    `name = "${name}"`,
    'version = "1+cu"',
    'dependencies = [{ name = "x" }]',
    'wheels = [',
    ...wheels,
  ];
  const lock = [
    'version = 1',
    ...block(
      'big_one',
      wheel('a-1%2Bcu-cp311-cp311-linux_x86_64.whl', large),
      wheel('a-1-py3-none-win_amd64.whl', large),
    ),
    ...block('small', wheel('b-1-py3-none-any.whl', large - 1)),
    ...block('unsized', wheel('c-1-py3-none-any.whl')),
    ...block('twice', wheel('d-1-py3-none-linux_x86_64.whl', large), wheel('d-1-py3-none-any.whl', large)),
    ...block('cached', wheel('e-1-py3-none-any.whl', large)),
    ...block('escaping', wheel('..%2Ff-1-py3-none-any.whl', large)),
  ].join('\n');
  const dryRun = ['DEBUG Using CPython 3.11.9 interpreter']
    .concat(
      ['unsized', 'Big-One', 'small', 'twice', 'escaping'].map(
        (n) => `DEBUG Identified uncached distribution: ${n}==1+cu`,
      ),
    )
    .join('\n');
  const planned = plannedWheels(lock, dryRun, linux);
  expect(planned.map(({ filename, size }) => [filename, size])).toEqual([
    ['c-1-py3-none-any.whl', 0],
    ['a-1+cu-cp311-cp311-linux_x86_64.whl', large],
    ['b-1-py3-none-any.whl', large - 1],
  ]);
});

test('the number of connections is a setting with limits', () => {
  const values = [undefined, ' ', '32', '1', '0', '-3', 'x', '4 of them'];
  expect(values.map(prefetchConnections)).toEqual([8, 8, 16, 1, 0, 8, 8, 4]);
});
