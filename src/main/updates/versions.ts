import type { DistributionTarget } from '#main/distribution.ts';
import type { UpdateState } from '#shared/wire/updates.ts';

export type UpdateChannel = NonNullable<UpdateState['channel']>;

const RELEASE_TAG = /^v(\d+)\.(\d+)\.(\d+)(?:-beta\.(\d+))?$/;

export const isReleaseTag = (tag: unknown): tag is string => typeof tag === 'string' && RELEASE_TAG.test(tag);
export const isStableTag = (tag: unknown): tag is string => isReleaseTag(tag) && !tag.includes('-');

/** Orders tags: a version comes after all of its betas. Undefined for anything else. */
function releaseRank(tag: string): number[] | undefined {
  const match = RELEASE_TAG.exec(tag);
  return match?.slice(1).map((part) => (part === undefined ? Number.MAX_SAFE_INTEGER : Number(part)));
}

/** Versions of another form are equal or not, and never newer. */
export function compareAppVersions(left: string, right: string): -1 | 0 | 1 {
  const [one, other] = [left, right].map((version) => releaseRank(`v${version.replace(/^v/, '')}`));
  if (!one || !other) return left === right ? 0 : -1;
  const at = one.findIndex((part, index) => part !== other[index]);
  if (at < 0) return 0;
  return one[at]! < other[at]! ? -1 : 1;
}

export interface Device {
  platform: string;
  arch: string;
}

export const feedChannelName = (
  { platform, arch }: Device,
  distribution: DistributionTarget,
  channel: UpdateChannel,
): string => `electron-${distribution === 'microsoft-store' ? 'microsoft-store-stable' : channel}-${platform}-${arch}`;

/** The file by which a release tells what it has for a device. */
export function feedManifestName(feedName: string, platform: string): string {
  const system = { darwin: '-mac', linux: '-linux' }[platform] ?? '';
  return `${feedName}${system}.yml`;
}
