/*
 * Finds the newest release of a channel by resolving its feed and reading the manifest there. When
 * the download host has passing trouble, the same is tried through the API. The provider that
 * worked is returned with the manifest, so that the download can begin on the same way.
 */
import type { DistributionTarget } from '#main/distribution.ts';
import { DownloadProvider, GitHubAssetProvider, type FeedProvider } from './feed-provider.ts';
import { readManifest, type UpdateInfo } from './manifest.ts';
import type { ReleaseRequest } from './release-request.ts';
import type { Releases, UpdateFeed } from './releases.ts';
import { withRetry } from './retry.ts';
import { isTransientUpdateError } from './update-errors.ts';
import { feedChannelName, type Device, type UpdateChannel } from './versions.ts';

/** What the newest release of a channel says, and the way on which it was read. */
export interface FoundRelease {
  provider: FeedProvider;
  update: UpdateInfo;
}

export interface UpdateSearch {
  releases: Releases;
  request: ReleaseRequest;
  device: Device;
  target: DistributionTarget;
  /** Between the attempts. */
  retryDelays: readonly number[];
}

async function resolveFeed({ releases, device, target }: UpdateSearch, channel: UpdateChannel): Promise<UpdateFeed> {
  // The Store has no beta feed here: its builds take the stable way whatever the channel says.
  if (channel === 'beta' && target !== 'microsoft-store') return await releases.resolveBetaFeed(device);
  const url = await releases.resolveUpdateFeedUrl(target, device);
  return { url, channel: feedChannelName(device, target, 'stable') };
}

export const readRelease = async (provider: FeedProvider, { device }: UpdateSearch): Promise<FoundRelease> => ({
  provider,
  update: await readManifest(provider, device.platform),
});

/** Whether the same files may still come through the API, while the download host is in trouble. */
export const canUseAssetRoute = ({ target }: UpdateSearch, failure: unknown): boolean =>
  target !== 'microsoft-store' && isTransientUpdateError(failure);

/** The way through the API to the release that this feed stands for. */
export async function assetRoute({ releases, request }: UpdateSearch, feed: UpdateFeed): Promise<FeedProvider> {
  // A feed from the stable way carries only an address and a channel, so the latest release has to
  // supply the tag and the assets.
  const { tag, assets } = feed.tag && feed.assets ? feed : await releases.resolveLatestRelease();
  const url = releases.releaseFeed(tag!);
  return new GitHubAssetProvider({ url, channel: feed.channel, tag: tag!, assets: assets! }, releases, request);
}

export async function findUpdate(search: UpdateSearch, channel: UpdateChannel): Promise<FoundRelease> {
  const tried: { feed?: UpdateFeed } = {};
  try {
    return await withRetry(search.retryDelays, async () => {
      // Forgets the feed of the attempt before. If resolving fails this time, no outdated feed is
      // left for the way through the API.
      delete tried.feed;
      tried.feed = await resolveFeed(search, channel);
      return await readRelease(new DownloadProvider(tried.feed, search.request), search);
    });
  } catch (failure) {
    const { feed } = tried;
    // Without a feed the trouble came before any manifest was asked for, and the API has nothing
    // to go by.
    if (!feed || !canUseAssetRoute(search, failure)) throw failure;
    const provider = await assetRoute(search, feed);
    return await withRetry(search.retryDelays.slice(0, 1), () => readRelease(provider, search));
  }
}
