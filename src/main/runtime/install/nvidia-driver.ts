import { existsSync } from 'node:fs';
import { win32 } from 'node:path';
import type { RuntimeHost } from '#main/runtime/host.ts';

const LINUX = [
  '/proc/driver/nvidia/version',
  '/dev/nvidiactl',
  '/usr/lib/wsl/lib/libcuda.so.1',
  '/usr/lib/x86_64-linux-gnu/libcuda.so.1',
  '/usr/lib64/libcuda.so.1',
  '/usr/lib/libcuda.so.1',
  '/lib/x86_64-linux-gnu/libcuda.so.1',
  '/usr/local/nvidia/lib64/libcuda.so.1',
  '/usr/bin/nvidia-smi',
];

/**
 * Looks for the driver's files alone, and any one will do: a needless large download is a smaller harm than a graphics
 * card that is never used.
 */
export function nvidiaDriverPresent(
  { platform, env }: Pick<RuntimeHost, 'platform' | 'env'>,
  exists: (path: string) => boolean = existsSync,
): boolean {
  if (platform === 'linux') return LINUX.some(exists);
  if (platform !== 'win32') return false;
  const system = win32.join(env['SystemRoot'] || env['windir'] || 'C:\\Windows', 'System32');
  return [
    ...['nvcuda.dll', 'nvml.dll', 'nvidia-smi.exe'].map((name) => win32.join(system, name)),
    'C:\\Program Files\\NVIDIA Corporation\\NVSMI\\nvidia-smi.exe',
  ].some(exists);
}
