/*
 * Gives two ways to fetch a release's files by name: from the feed's own address, or through the
 * API by the asset's id. Both hand a successful answer to the caller's reader and turn a refusal
 * into an error, so callers can swap one for the other.
 */
import type { IncomingMessage } from 'node:http';
import { isSuccess, type ReleaseRequest } from './release-request.ts';
import type { Releases, UpdateFeed } from './releases.ts';

type Read<Result> = (answer: IncomingMessage) => Promise<Result>;

/** Fetches the files of a release. */
export interface FeedProvider {
  readonly feed: UpdateFeed;
  /** The second way to the same files, for when the download host fails. */
  readonly viaApi: boolean;
  get<Result>(file: string, signal: AbortSignal, read: Read<Result>): Promise<Result>;
}

const unlessRefused =
  <Result>(file: string, read: Read<Result>): Read<Result> =>
  async (answer) => {
    if (isSuccess(answer)) return await read(answer);
    const { statusCode } = answer;
    // The status code travels on the error, because the updater looks for a newer release when it
    // is 404.
    throw Object.assign(new Error(`The release service answered ${statusCode} for ${file}`), { statusCode });
  };

export class DownloadProvider implements FeedProvider {
  readonly viaApi = false;
  readonly feed: UpdateFeed;
  readonly #request: ReleaseRequest;

  constructor(feed: UpdateFeed, request: ReleaseRequest) {
    this.feed = feed;
    this.#request = request;
  }

  async get<Result>(file: string, signal: AbortSignal, read: Read<Result>): Promise<Result> {
    // Encoding keeps a name with a space or `#` in one piece of the path.
    const address = `${this.feed.url}/${encodeURIComponent(file)}`;
    return await this.#request(address, { signal }, unlessRefused(file, read));
  }
}

export class GitHubAssetProvider implements FeedProvider {
  readonly viaApi = true;
  readonly feed: UpdateFeed;
  readonly #releases: Releases;
  readonly #request: ReleaseRequest;

  constructor(feed: UpdateFeed, releases: Releases, request: ReleaseRequest) {
    this.feed = feed;
    this.#releases = releases;
    this.#request = request;
  }

  async get<Result>(file: string, signal: AbortSignal, read: Read<Result>): Promise<Result> {
    // Only names that the release lists have an id, so an unlisted file fails before a request is
    // made.
    const id = this.feed.assets?.get(file);
    if (id === undefined) throw new Error(`The update release does not publish ${file}`);
    const options = { headers: { accept: 'application/octet-stream' }, signal };
    return await this.#request(this.#releases.assetAddress(id), options, unlessRefused(file, read));
  }
}
