import type { RuntimeHost } from '#main/runtime/host.ts';
import { cpuTorchApplies, resolveTorchVariant, type TorchChoice } from '#main/runtime/install/torch-variant.ts';
import { setupStalled } from '#shared/utils/setup-stall.ts';
import type { BackendStatus, InstallFailureCode } from '#shared/wire/backend.ts';

const DOWNLOAD_FAILURES: readonly (InstallFailureCode | undefined)[] = [
  'RUNTIME_DOWNLOAD_STALLED',
  'RUNTIME_DOWNLOAD_INTERRUPTED',
];

/**
 * Whether the build without support for graphics cards is offered. The large builds come from one place only, so on a
 * bad connection it is the way to a runtime that works. A choice that somebody made is never questioned.
 */
export function cpuSetupOffered(
  machine: Pick<RuntimeHost, 'env' | 'platform' | 'arch'>,
  now: Pick<BackendStatus, 'stage' | 'setupProgress'> & { failure: InstallFailureCode | undefined },
  choose: () => TorchChoice = () => resolveTorchVariant(machine),
): boolean {
  const inTrouble = now.stage === 'setup_required' ? DOWNLOAD_FAILURES.includes(now.failure) : setupStalled(now);
  if (!inTrouble || !cpuTorchApplies(machine)) return false;
  try {
    const { variant, explicit } = choose();
    return variant === 'default' && !explicit;
  } catch {
    return false;
  }
}
