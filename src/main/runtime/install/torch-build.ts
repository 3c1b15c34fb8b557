import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import type { DueDownload } from '#main/runtime/download/callbacks.ts';
import type { PinnedPackage } from '#main/runtime/download/prefetch/plan.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { resolveTorchVariant, type TorchVariant } from './torch-variant.ts';

/** The build that an installation really makes. The one for AMD's cards on Windows has an installer of its own. */
export type TorchBuild = TorchVariant | 'windows-rocm';

export const TORCH_FAMILY = ['torch', 'torchaudio', 'torchvision'] as const;

/** Throws for a machine that can't have the build that was asked for. */
export function torchBuild(host: RuntimeHost): TorchBuild {
  const { variant } = resolveTorchVariant(host);
  return variant === 'rocm' && host.platform === 'win32' ? 'windows-rocm' : variant;
}

/** What the lock installs for NVIDIA's cards alone. The last name only reads the machine's state. */
function cudaOnlyPackages(lock: string): string[] {
  const names = [...lock.matchAll(/^name = "(nvidia-[a-z0-9-]+)"\r?$/gm)].map((match) => match[1]!);
  return [...new Set(names)].filter((name) => name !== 'nvidia-ml-py').toSorted();
}

/**
 * What the builds that no lock names weigh, roughly: until uv says it exactly, the downloads before must not look like all.
 */
const TORCH_BYTES = { cpu: 190e6, rocm: 4e9, 'windows-rocm': 3e9 } satisfies Record<
  Exclude<TorchBuild, 'default'>,
  number
>;

/** What comes after the locked sync, unless it is there. */
export const replacedTorchDownload = (build: TorchBuild, installedBuild: string | undefined): DueDownload[] =>
  build === 'default' || build === installedBuild ? [] : [{ name: 'torch', bytes: TORCH_BYTES[build] }];

export const reinstall = (packages: readonly string[]) => packages.flatMap((name) => ['--reinstall-package', name]);

/** Keeps a locked sync from fetching what another build replaces. */
export function syncSkipArgs(build: TorchBuild, installedBuild: string | undefined, lock: string): string[] {
  if (build === 'default') return [];
  const replaced = [...TORCH_FAMILY, ...(build === 'windows-rocm' ? ['ctranslate2'] : []), ...cudaOnlyPackages(lock)];
  // A sync removes what the lock doesn't name: good for an older build, not for the one that is being repaired.
  const keep = build === 'windows-rocm' || installedBuild === build;
  return [...(keep ? ['--inexact'] : []), ...replaced.flatMap((name) => ['--no-install-package', name])];
}

const packages = (sources: RuntimeSources, tag: string): PinnedPackage[] =>
  TORCH_FAMILY.map((name) => ({ name, version: sources[`${name}Version`] + tag }));
const pins = (sources: RuntimeSources, tag: string) =>
  packages(sources, tag).map(({ name, version }) => `${name}==${version}`);
const fromIndex = (index: string) => ['--extra-index-url', index, '--index-strategy', 'unsafe-best-match'];

export const cpuTorchPackages = (sources: RuntimeSources): PinnedPackage[] => packages(sources, '+cpu');

export const cpuTorchInstallArgs = (sources: RuntimeSources, repair: readonly string[]): string[] => [
  ...reinstall(repair.filter((name) => (TORCH_FAMILY as readonly string[]).includes(name))),
  ...pins(sources, '+cpu'),
  ...fromIndex(sources.torchCpuIndex),
];

/** An index that is named after its ROCm version holds builds that carry this version in their own. */
export function rocmTorchInstallArgs(sources: RuntimeSources, index: string): string[] {
  const version = /\/(rocm\d[\d.]*)\/*$/.exec(index)?.[1];
  return [...reinstall(TORCH_FAMILY), ...pins(sources, version ? `+${version}` : ''), ...fromIndex(index)];
}
