import { basename } from 'node:path';
import type { FeedProvider } from './feed-provider.ts';
import { readJson } from './release-request.ts';
import { feedManifestName } from './versions.ts';

const MANIFEST_TIMEOUT_MS = 30_000;

export interface UpdateFile {
  /** A bare file name of the same release. */
  url: string;
  /** In base64. */
  sha512?: string;
  size?: number;
}

/** What a release says of itself to those who may update to it. */
export interface UpdateInfo {
  version: string;
  files: UpdateFile[];
  /** The file for whoever doesn't choose. */
  path?: string;
  releaseNotes?: unknown;
}

const isBareName = (name: unknown): name is string =>
  typeof name === 'string' && name !== '' && basename(name) === name && !/^\.|[\\:]/.test(name);

/** Such files are written as JSON, which is YAML too. */
export async function readManifest(provider: FeedProvider, platform: string): Promise<UpdateInfo> {
  const name = feedManifestName(provider.feed.channel, platform);
  const manifest = await provider.get(name, AbortSignal.timeout(MANIFEST_TIMEOUT_MS), readJson);
  const { version, files, path, releaseNotes } = Object(manifest) as Partial<UpdateInfo>;
  if (typeof version === 'string' && Array.isArray(files) && files.every((file) => isBareName(file?.url))) {
    return { version, files, releaseNotes, ...(typeof path === 'string' && { path }) };
  }
  throw new Error(`The release service sent an unreadable ${name}`);
}

/** The file for this kind of installation. */
export const updatePayload = ({ files, path }: UpdateInfo, extension: string): UpdateFile | undefined =>
  files.find(({ url }) => url.endsWith(extension)) ?? files.find(({ url }) => url === path) ?? files[0];

export function releaseSize(update: UpdateInfo, extension: string): number | undefined {
  const size = updatePayload(update, extension)?.size;
  return size && size > 0 ? size : undefined;
}

/** Null when the release says nothing. */
export function releaseNotes({ releaseNotes: notes }: Pick<UpdateInfo, 'releaseNotes'>): string | null {
  if (typeof notes === 'string') return notes;
  if (!Array.isArray(notes)) return null;
  const parts = notes.map((entry: { note?: unknown } | null) => entry?.note).filter(Boolean);
  return parts.join('\n\n') || null;
}
