import type { RuntimeHost } from '#main/runtime/host.ts';

/** Which build of PyTorch a runtime gets; `default` is the one that the lock names. */
export type TorchVariant = 'default' | 'cpu' | 'rocm';

export interface TorchChoice {
  variant: TorchVariant;
  /** Asked for, not inferred from the machine. */
  explicit: boolean;
}

export function resolveTorchVariant({ env }: RuntimeHost): TorchChoice {
  const asked = env['KESTRANE_TORCH_VARIANT']?.trim().toLowerCase();
  return asked === 'default' || asked === 'cuda'
    ? { variant: 'default', explicit: true }
    : { variant: 'cpu', explicit: asked === 'cpu' };
}

export const runtimeRequiredGib = (platform: NodeJS.Platform, variant: TorchVariant): number =>
  platform === 'darwin' || variant === 'cpu' ? 5 : 9;
