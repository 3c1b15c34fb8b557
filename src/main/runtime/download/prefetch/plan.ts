import { normalName } from '../package-name.ts';
import { lockedWheels, type LockedWheel } from './locked-wheels.ts';
import { pythonMinor, wheelMatchesHost, type WheelHost } from './wheel-tags.ts';

/** Smaller packages are left to uv: they take no time. */
export const PREFETCH_MIN_BYTES = 64 * 1024 * 1024;

export interface DryRun {
  pythonMinor: number | null;
  /** What uv would download. */
  uncached: { name: string; version: string }[];
}

export function parseDryRun(output: string): DryRun {
  return {
    pythonMinor: pythonMinor(/Using CPython \S+/.exec(output)?.[0]),
    uncached: [...output.matchAll(/Identified uncached distribution: ([a-z\d][\w.-]*)==(\S+)/gi)].map(
      ([, name, version]) => ({ name: name!, version: version! }),
    ),
  };
}

/** The packages that uv would download, as far as it is certain which file it would take. */
export function plannedWheels(
  lock: string,
  dryRunOutput: string,
  host: Omit<WheelHost, 'pythonMinor'> & { pythonMinor: number | null },
): LockedWheel[] {
  const { pythonMinor: used, uncached } = parseDryRun(dryRunOutput);
  const minor = used ?? host.pythonMinor;
  if (minor === null) return [];
  const fitting = lockedWheels(lock).filter(({ filename }) =>
    wheelMatchesHost(filename, { ...host, pythonMinor: minor }),
  );
  return uncached.flatMap(({ name, version }) => {
    const candidates = fitting.filter(
      (wheel) => normalName(wheel.name) === normalName(name) && wheel.version === version,
    );
    const [wheel] = candidates;
    return wheel && candidates.length === 1 ? [wheel] : [];
  });
}
