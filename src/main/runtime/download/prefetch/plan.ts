import { normalName } from '../package-name.ts';
import { lockedWheels, type LockedWheel } from './locked-wheels.ts';
import { pythonMinor, wheelMatchesHost, type WheelHost } from './wheel-tags.ts';

/** Smaller packages are left to uv: they take no time. */
export const PREFETCH_MIN_BYTES = 64 * 1024 * 1024;

export interface PinnedPackage {
  name: string;
  version: string;
}

export interface DryRun {
  pythonMinor: number | null;
  /** What uv would download. */
  uncached: PinnedPackage[];
}

export function parseDryRun(output: string): DryRun {
  return {
    pythonMinor: pythonMinor(/Using CPython \S+/.exec(output)?.[0]),
    uncached: [...output.matchAll(/Identified uncached distribution: ([a-z\d][\w.-]*)==(\S+)/gi)].map(
      ([, name, version]) => ({ name: name!, version: version! }),
    ),
  };
}

export const samePackage = (one: PinnedPackage, other: PinnedPackage): boolean =>
  normalName(one.name) === normalName(other.name) && one.version === other.version;

/** The packages that uv would download, as far as it is certain which file it would take. */
export function plannedWheels(
  lock: string,
  dryRunOutput: string,
  host: Omit<WheelHost, 'pythonMinor'> & { pythonMinor: number | null },
): LockedWheel[] {
  const { pythonMinor: used, uncached } = parseDryRun(dryRunOutput);
  const minor = used ?? host.pythonMinor;
  if (minor === null) return [];
  return certainWheels(lockedWheels(lock), uncached, { ...host, pythonMinor: minor });
}

/** The file of each package, without those of which several fit the host: uv may take another. */
export function certainWheels(
  known: readonly LockedWheel[],
  packages: readonly PinnedPackage[],
  host: WheelHost,
): LockedWheel[] {
  const fitting = known.filter(({ filename }) => wheelMatchesHost(filename, host));
  return packages.flatMap((wanted) => {
    const candidates = fitting.filter((wheel) => samePackage(wheel, wanted));
    return candidates.length === 1 ? candidates : [];
  });
}
