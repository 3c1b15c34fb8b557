/*
 * Turns the answers of the release service into feeds for the updater and into a list for people.
 * Each query runs through #ask, which checks the status and reads the JSON; the schemas then cut
 * the records down to the fields used here. Releases are picked by version and by whether they
 * carry the manifest for the device. The plain stable feed needs none of this: its address is put
 * together without a request.
 */
import * as v from 'valibot';
import type { DistributionTarget } from '#main/distribution.ts';
import { ifSound, readAs, soundEntries, soundList, usually } from '#shared/utils/stored.ts';
import type { DesktopRelease } from '#shared/wire/updates.ts';
import { isSuccess, readJson, type ReleaseRequest } from './release-request.ts';
import {
  compareAppVersions,
  feedChannelName,
  feedManifestName,
  isReleaseTag,
  isStableTag,
  type Device,
} from './versions.ts';

const REPOSITORY = 'halvorn/Ondrelle';
const LOOKUP_TIMEOUT_MS = 10_000;

/** Where the releases of this build are: settings of the build. */
export const releaseAddresses = v.object({
  /** Lists the releases and their files. */
  api: v.string(),
  /** Serves the files. */
  downloads: v.string(),
});
export type ReleaseAddresses = v.InferOutput<typeof releaseAddresses>;

/** Asset name to asset id. */
export type ReleaseAssets = ReadonlyMap<string, number>;

/** One release's files, as a channel of updates. */
export interface UpdateFeed {
  /** The folder of the files. */
  url: string;
  channel: string;
  tag?: string;
  assets?: ReleaseAssets;
}

const text = usually(v.string(), '');
const flag = usually(v.boolean(), false);
const releaseRecord = v.object({
  tag_name: text,
  draft: flag,
  prerelease: flag,
  name: text,
  published_at: text,
  body: text,
  assets: soundEntries(v.object({ name: v.string(), id: ifSound(v.pipe(v.number(), v.safeInteger(), v.minValue(1))) })),
});
type ReleaseRecord = v.InferOutput<typeof releaseRecord>;

/**
 * An asset without an id is left out of the map, while publishes() still counts it by its name.
 */
const releaseAssets = ({ assets }: ReleaseRecord): ReleaseAssets =>
  new Map(assets.flatMap(({ name, id }) => (id === undefined ? [] : [[name, id] as const])));

const publishes = ({ assets }: ReleaseRecord, name: string) => assets.some((asset) => asset.name === name);

/** The one with the highest version; of equal ones the first. */
function newest<Entry extends { tag: string }>(entries: readonly Entry[]): Entry | undefined {
  // Starting from undefined makes an empty list give undefined instead of throwing. Of
  // v1.2.0-beta.1, v1.2.0 and v1.1.9 the second wins, as a final version ranks above its betas.
  return entries.reduce<Entry | undefined>(
    (best, entry) => (best && compareAppVersions(best.tag, entry.tag) >= 0 ? best : entry),
    undefined,
  );
}

/** What the release service publishes of this application. */
export class Releases {
  readonly #addresses: ReleaseAddresses;
  readonly #request: ReleaseRequest;

  constructor(addresses: ReleaseAddresses, request: ReleaseRequest) {
    this.#addresses = addresses;
    this.#request = request;
  }

  /**
   * Leads to one file through the API by its id, as found in ReleaseAssets; releaseFeed() leads to
   * the folder of downloads by tag instead.
   */
  assetAddress(id: number): string {
    return `${this.#addresses.api}/repos/${REPOSITORY}/releases/assets/${id}`;
  }

  /** For people. */
  get page(): string {
    return `${this.#addresses.downloads}/${REPOSITORY}/releases`;
  }

  /** The release that the service marks as the latest; found without asking the API. */
  get stableFeed(): string {
    return `${this.page}/latest/download`;
  }

  releaseFeed(tag: string): string {
    return `${this.page}/download/${encodeURIComponent(tag)}`;
  }

  /** The newest release for this device, whether a beta or not: who tries betas also gets the final version. */
  async resolveBetaFeed(device: Device): Promise<UpdateFeed> {
    const releases = await this.#list(
      'Beta update feed lookup failed',
      'Beta update feed lookup returned invalid data',
    );
    // The channel follows the tag's own kind, so a final release has to carry the stable manifest
    // and a beta the beta one: v1.2.0-beta.1 on darwin and arm64 needs
    // "electron-beta-darwin-arm64-mac.yml".
    const fitting = releases.flatMap((release) => {
      const { tag_name: tag, draft } = release;
      if (!isReleaseTag(tag) || draft) return [];
      const channel = feedChannelName(device, 'direct', isStableTag(tag) ? 'stable' : 'beta');
      return publishes(release, feedManifestName(channel, device.platform)) ? [{ tag, channel, release }] : [];
    });
    // Picked only after the filter, so a newer release without a manifest for this device doesn't
    // hide an older one that has it.
    const found = newest(fitting);
    if (!found) throw new Error('No beta or stable release publishes an update feed for this device');
    const { tag, channel, release } = found;
    return { url: this.releaseFeed(tag), channel, tag, assets: releaseAssets(release) };
  }

  /**
   * Gives the asset ids too, which stableFeed can't. A tag of another form is an error here, not
   * an empty result.
   */
  async resolveLatestRelease(): Promise<{ tag: string; assets: ReleaseAssets }> {
    const release = readAs(releaseRecord, await this.#ask('latest', 'Latest release lookup failed'));
    if (!release || !isReleaseTag(release.tag_name)) throw new Error('Latest release lookup returned invalid data');
    return { tag: release.tag_name, assets: releaseAssets(release) };
  }

  /**
   * Only the store build needs a request: its manifest has a name of its own, so the highest
   * stable release that carries it is looked up. On win32 and x64 that name is
   * "electron-microsoft-store-stable-win32-x64.yml".
   */
  async resolveUpdateFeedUrl(distribution: DistributionTarget, device: Device): Promise<string> {
    if (distribution !== 'microsoft-store') return this.stableFeed;
    const manifest = feedManifestName(feedChannelName(device, distribution, 'stable'), device.platform);
    const releases = await this.#list(
      'Store update feed lookup failed',
      'Store update feed lookup returned invalid data',
    );
    const found = newest(
      releases.flatMap((release) =>
        isStableTag(release.tag_name) && publishes(release, manifest) ? [{ tag: release.tag_name }] : [],
      ),
    );
    if (!found) throw new Error(`No Microsoft Store update feed publishes ${manifest}`);
    return this.releaseFeed(found.tag);
  }

  /** For people to read, newest first. */
  async listDesktopReleases(): Promise<DesktopRelease[]> {
    const releases = await this.#list('Releases request failed', 'Releases response was not a list');
    return releases.flatMap(({ tag_name, name, published_at, prerelease, body }) => {
      const tag = tag_name.trim();
      if (!isReleaseTag(tag)) return [];
      // flatMap takes a bare object as one entry and the empty array above as none. The tag
      // "v1.2.0" gives version "1.2.0", and a blank name gives way to the tag.
      return {
        version: tag.slice(1),
        name: name.trim() || tag,
        date: published_at,
        prerelease,
        notes: body,
      };
    });
  }

  /**
   * Looks at one page of at most 30 releases. The two messages keep a failed request apart from an
   * answer that isn't a list.
   */
  async #list(failed: string, invalid: string): Promise<ReleaseRecord[]> {
    const list = readAs(soundList(releaseRecord), await this.#ask('?per_page=30', failed));
    if (!list) throw new Error(invalid);
    return list;
  }

  async #ask(what: 'latest' | '?per_page=30', failed: string): Promise<unknown> {
    const address = `${this.#addresses.api}/repos/${REPOSITORY}/releases${what === 'latest' ? '/latest' : what}`;
    // Each request gets a fresh signal, since its ten seconds count from here. When they run out,
    // requestRelease throws the signal's TimeoutError, which isTransientUpdateError takes for a
    // failure that may pass.
    const options = {
      headers: { accept: 'application/vnd.github+json', 'user-agent': 'Ondrelle' },
      signal: AbortSignal.timeout(LOOKUP_TIMEOUT_MS),
    };
    return await this.#request(address, options, async (answer) => {
      // The brackets matter: isTransientUpdateError finds "(503)" or "(429)" in the message and so
      // knows a busy server, while "(404)" is final.
      if (!isSuccess(answer)) throw new Error(`${failed} (${answer.statusCode})`);
      return await readJson(answer);
    });
  }
}
