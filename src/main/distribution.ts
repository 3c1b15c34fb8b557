import type { UpdateState } from '#shared/wire/updates.ts';
import profiles from '../../config/distributions.json' with { type: 'json' };

/** What a distribution channel decides: who updates the application, what may run, which files it may open. */
export interface DistributionProfile {
  target: DistributionTarget;
  applicationUpdates: 'application' | 'store';
  runtimeCode: 'user-initiated-download' | 'bundled-only';
  fileAccess: 'user-selected' | 'confined' | 'sandbox-scoped';
  signing: 'platform' | 'authenticode' | 'store-assertion' | 'apple-distribution';
}
export type DistributionTarget = keyof typeof profiles;

const DISTRIBUTION_PROFILES = profiles as Readonly<Record<DistributionTarget, DistributionProfile>>;
const DISTRIBUTION_TARGETS = Object.keys(profiles) as readonly DistributionTarget[];

/** The channel that a build names; none named means the direct downloads. */
export function resolveDistributionTarget(value: string | undefined): DistributionTarget {
  const target = value?.trim() || 'direct';
  if (Object.hasOwn(profiles, target)) return target as DistributionTarget;
  throw new TypeError(
    `Unsupported Ondrelle distribution: ${target}. Expected one of: ${DISTRIBUTION_TARGETS.join(', ')}`,
  );
}

export const distributionProfile = (target: DistributionTarget): DistributionProfile => DISTRIBUTION_PROFILES[target];

/** Whether the backend's interpreter may be installed on the user's request; otherwise it came with the application. */
export const runtimeSetupSupported = (target: DistributionTarget): boolean =>
  distributionProfile(target).runtimeCode === 'user-initiated-download';

export type UpdatesUnsupportedReason = NonNullable<UpdateState['unsupportedReason']>;

/** Why this build doesn't update itself; undefined when it does. */
export function applicationUpdatesUnsupportedReason(build: {
  packaged: boolean;
  target: DistributionTarget;
  disabled: boolean;
  hasConfig: () => boolean;
}): UpdatesUnsupportedReason | undefined {
  if (!build.packaged) return 'development';
  if (distributionProfile(build.target).applicationUpdates !== 'application') return 'store';
  if (build.disabled) return 'package-manager';
  return build.hasConfig() ? undefined : 'no-update-config';
}
