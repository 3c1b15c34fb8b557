/*
 * Runs an HTTPS server on the loopback address that answers as a release API and as the host of
 * its downloads, both out of one list in memory. Every request is recorded first, then its fault
 * is looked up, and only then is the path matched to JSON, a redirect or the bytes of a file. The
 * handler reads `releases` and `fault` afresh each time, so a test can change them on the returned
 * service while it runs. `linuxRelease` builds entries for that list, with a manifest that fits
 * the bytes unless `announced` says otherwise.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import type { ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { basename } from 'node:path';
import type { ReleaseAddresses } from '#main/updates/releases.ts';
import type { Certificate } from '../first-start/certificate.ts';

const REPOSITORY = '/halvorn/Ondrelle/releases';

export interface PublishedRelease {
  version: string;
  notes?: string;
  draft?: boolean;
  /** By name. */
  files: Readonly<Record<string, Buffer>>;
}

/** Another status, another byte, fewer bytes, no answer at all, or a connection that stalls or breaks in the middle. */
export type ReleaseFault = number | 'changed' | 'short' | 'silent' | 'stalls' | 'breaks';

export interface ReleaseService {
  addresses: ReleaseAddresses;
  /** Newest first. */
  releases: PublishedRelease[];
  /** Paths that were asked for, in order. */
  requests: string[];
  /** `time` counts the requests for this path, from 1. */
  fault: (path: string, time: number) => ReleaseFault | undefined;
  close(): Promise<void>;
}

interface ReleaseFacts {
  notes?: string;
  /** Of the published file. */
  extension?: '.AppImage' | '.deb';
  /** What the manifest says of the file beyond the truth. */
  announced?: object;
}

/** A release for Linux as `npm run package` makes it. */
export function linuxRelease(
  version: string,
  bytes: Buffer,
  { notes = `News of ${version}`, extension = '.AppImage', announced = {} }: ReleaseFacts = {},
): PublishedRelease {
  const device = `linux-${process.arch}`;
  const name = `Ondrelle-${version}-${device}${extension}`;
  const file = { url: name, sha512: createHash('sha512').update(bytes).digest('base64'), size: bytes.length };
  // `announced` is spread last and so wins over the true values: `{ size: 1 }` announces one byte
  // while the whole file is still served. JSON is written under a `.yml` name, which a YAML parser
  // reads as well.
  const manifest = JSON.stringify({ version, files: [{ ...file, ...announced }], releaseNotes: notes });
  // A hyphen marks a prerelease: `1.2.0-beta.1` goes to the beta channel, `1.2.0` to stable. The
  // server below tells them apart in the same way.
  const channel = version.includes('-') ? 'beta' : 'stable';
  return {
    version,
    notes,
    files: { [name]: bytes, [`electron-${channel}-${device}-linux.yml`]: Buffer.from(manifest) },
  };
}

/** Publishes releases of the application on this machine. */
export async function startReleases({ cert, key }: Pick<Certificate, 'cert' | 'key'>): Promise<ReleaseService> {
  // The handler uses `service`, `assets` and `record`, which are declared further down. That works
  // because no request can arrive before `listen`, by which time they exist.
  const server = createServer({ cert, key }, ({ url = '/', headers }, response) => {
    const path = decodeURIComponent(new URL(url, 'https://releases').pathname);
    service.requests.push(path);
    // The present request is already in the list, so the first one for a path counts as 1.
    // Emptying `requests` starts the count again.
    const fault = service.fault(path, service.requests.filter((asked) => asked === path).length);
    // The response is never ended, so the client waits until it gives up or `close` cuts the
    // connection.
    if (fault === 'silent') return;
    if (typeof fault === 'number') return void response.writeHead(fault).end();
    const records = service.releases.map(record);
    // With the newest first, this finds the newest release that is neither a draft nor a
    // prerelease. If there is none the index is -1, the lookups below give undefined, and the
    // answer is 404.
    const latest = service.releases.findIndex(({ version, draft }) => !draft && !version.includes('-'));
    const api = `/repos${REPOSITORY}`;
    if (path === api) return sendJson(response, records);
    if (path === `${api}/latest`) return sendJson(response, records[latest]);
    if (path.startsWith(`${api}/assets/`)) {
      if (headers.accept !== 'application/octet-stream') return void response.writeHead(406).end();
      const asset = assets().find(({ id }) => id === Number(basename(path)));
      // The bytes lie behind a second path, so faults such as `short` or `changed` take effect
      // when given for the storage path. Here only a status or `silent` does.
      return void response.writeHead(302, { location: `/storage/${asset?.id}/${asset?.name}` }).end();
    }
    const stored = assets().find(({ id, name }) => path === `/storage/${id}/${name}`);
    if (stored) return sendFile(response, stored.bytes, fault);
    const release = path.startsWith(`${REPOSITORY}/latest/download/`)
      ? service.releases[latest]
      : service.releases.find(({ version }) => path.startsWith(`${REPOSITORY}/download/v${version}/`));
    sendFile(response, release?.files[basename(path)], fault);
  });

  // Ids run from 1 through all files of all releases in list order: two releases with two files
  // each get 1 to 4. They are computed anew each time, so putting a release in front shifts the
  // later ones.
  const assets = () =>
    service.releases
      .flatMap((release) => Object.entries(release.files).map(([name, bytes]) => ({ release, name, bytes })))
      .map((asset, index) => ({ ...asset, id: index + 1 }));

  const record = (release: PublishedRelease) => ({
    tag_name: `v${release.version}`,
    name: `Ondrelle ${release.version}`,
    draft: release.draft === true,
    prerelease: release.version.includes('-'),
    published_at: '2026-11-02T09:30:00Z',
    body: release.notes ?? '',
    assets: assets().flatMap((asset) => (asset.release === release ? { name: asset.name, id: asset.id } : [])),
  });

  const service: ReleaseService = {
    addresses: { api: '', downloads: '' },
    releases: [],
    requests: [],
    fault: () => undefined,
    async close() {
      // A silent or stalled answer holds its connection open, and the `close` event waits for all
      // connections to end, so they are cut first.
      server.closeAllConnections();
      server.close();
      await once(server, 'close');
    },
  };
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const origin = `https://127.0.0.1:${(server.address() as AddressInfo).port}`;
  service.addresses = { api: origin, downloads: origin };
  return service;
}

function sendJson(response: ServerResponse, value: unknown): void {
  if (value === undefined) response.writeHead(404).end();
  else response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(value));
}

function sendFile(response: ServerResponse, bytes: Buffer | undefined, fault: ReleaseFault | undefined): void {
  if (!bytes) return void response.writeHead(404).end();
  // The half is rounded up: of 5 bytes it holds 3.
  const half = bytes.subarray(0, Math.ceil(bytes.length / 2));
  // No length was set, so Node announces that of the half. The answer is complete as far as HTTP
  // goes, and only the manifest's size or digest shows that bytes are lacking.
  if (fault === 'short') return void response.end(half);
  // From here on the full length is promised. `stalls` and `breaks` then send half of it, the
  // latter destroying the connection once that half is written. `changed` flips the lowest bit of
  // each byte in the second half, so the length is right and the digest is not; this needs at
  // least two bytes.
  response.writeHead(200, { 'content-length': bytes.length });
  if (fault === 'stalls') response.write(half);
  else if (fault === 'breaks') response.write(half, () => response.destroy());
  else if (fault === 'changed')
    response.end(Buffer.concat([half, bytes.subarray(half.length).map((byte) => byte ^ 1)]));
  else response.end(bytes);
}
