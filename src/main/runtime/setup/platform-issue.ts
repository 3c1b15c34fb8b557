import { cpus } from 'node:os';
import type { RuntimeHost } from '#main/runtime/host.ts';
import type { SetupIssue } from '#shared/wire/backend.ts';

export const INTEL_MAC =
  'This Intel Mac cannot run the local Ondrelle backend: PyTorch no longer publishes Intel-Mac wheels.';

/** Macs with an Intel processor have no builds of PyTorch; a translated application on a newer one is the wrong download. */
export function platformIssue(
  { platform, arch }: Pick<RuntimeHost, 'platform' | 'arch'>,
  processor = cpus()[0]?.model ?? '',
): SetupIssue | undefined {
  if (platform !== 'darwin' || arch !== 'x64') return undefined;
  return processor.includes('Apple') ? 'wrong_architecture' : 'unsupported_platform';
}
