import type { RuntimeHost } from '#main/runtime/host.ts';
import { nvidiaDriverPresent } from './nvidia-driver.ts';

/** Which build of PyTorch a runtime gets; `default` is the one that the lock names. */
export type TorchVariant = 'default' | 'cpu' | 'rocm';

export interface TorchChoice {
  variant: TorchVariant;
  /** Asked for, not inferred from the machine. */
  explicit: boolean;
}

type Machine = Pick<RuntimeHost, 'env' | 'platform' | 'arch'>;

export const TORCH_VARIANT = 'KESTRANE_TORCH_VARIANT';
export const requestedVariant = ({ env }: Pick<RuntimeHost, 'env'>): string =>
  env[TORCH_VARIANT]?.trim().toLowerCase() ?? '';

/** Where the lock names builds for NVIDIA's cards, so that a smaller one exists. Windows on ARM runs the x64 programs. */
export const cpuTorchApplies = ({ platform, arch }: Pick<Machine, 'platform' | 'arch'>): boolean =>
  (platform === 'linux' && arch === 'x64') || (platform === 'win32' && (arch === 'x64' || arch === 'arm64'));

export const rocmTorchApplies = (platform: NodeJS.Platform): boolean => platform !== 'darwin';

/** Throws for a machine that can't have the build that was asked for. */
export function resolveTorchVariant(
  machine: Machine,
  hasNvidia: () => boolean = () => nvidiaDriverPresent(machine),
): TorchChoice {
  const { platform, arch } = machine;
  const asked = requestedVariant(machine);
  if (asked === 'rocm' && platform === 'win32' && arch !== 'x64') {
    throw new Error('Windows ROCm requires Windows x64 Python 3.12 (cp312).');
  }
  if (asked === 'rocm' && rocmTorchApplies(platform)) return { variant: 'rocm', explicit: true };
  if (asked === 'cuda' || asked === 'default') return { variant: 'default', explicit: true };
  const applies = cpuTorchApplies(machine);
  if (asked === 'cpu') return { variant: applies ? 'cpu' : 'default', explicit: true };
  const inferred = applies && ((platform === 'win32' && arch === 'arm64') || !hasNvidia());
  return { variant: inferred ? 'cpu' : 'default', explicit: false };
}

export const runtimeRequiredGib = (platform: NodeJS.Platform, variant: TorchVariant): number =>
  platform === 'darwin' || variant === 'cpu' ? 5 : 9;
