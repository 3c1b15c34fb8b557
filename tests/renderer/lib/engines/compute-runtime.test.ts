/*
 * Checks that one runtime text from the backend yields both a readable device name and a vendor
 * key.
 */
import { expect, test } from 'vitest';
import { formatComputeRuntime, resolveVendor } from '#page/lib/engines/compute-runtime.ts';

test('a device is named, and its maker found, from what the backend writes', () => {
  // "chip" contains "hip" yet stays generic, so the vendor cannot be found by a bare substring
  // search. Unrecognised texts keep their spelling.
  const cases: [runtime: string, name: string, vendor: string][] = [
    ['cuda:0', 'CUDA:0', 'nvidia'],
    ['HIP gfx1100', 'HIP gfx1100', 'amd'],
    ['chip', 'chip', 'generic'],
    ['xpu:1', 'Intel XPU:1', 'intel'],
    ['mps', 'Apple MPS', 'apple'],
    ['Vulkan (AMD Radeon)', 'Vulkan (AMD Radeon)', 'amd'],
    ['cpu', 'CPU', 'generic'],
  ];
  for (const [runtime, name, vendor] of cases)
    expect([formatComputeRuntime(runtime), resolveVendor(runtime)]).toEqual([name, vendor]);
  expect(resolveVendor(undefined)).toBe('generic');
});
