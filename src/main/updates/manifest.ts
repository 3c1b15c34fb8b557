import { basename } from 'node:path';
import * as v from 'valibot';
import { ifSound, readAs, soundList } from '#shared/utils/stored.ts';
import type { FeedProvider } from './feed-provider.ts';
import { readJson } from './release-request.ts';
import { feedManifestName } from './versions.ts';

const MANIFEST_TIMEOUT_MS = 30_000;

const bareName = v.pipe(
  v.string(),
  v.nonEmpty(),
  v.check((name) => basename(name) === name && !/^\.|[\\:]/.test(name)),
);

const updateFile = v.object({
  /** A bare file name of the same release. */
  url: bareName,
  /** In base64. */
  sha512: ifSound(v.string()),
  size: ifSound(v.number()),
});
export type UpdateFile = v.InferOutput<typeof updateFile>;

const filled = v.pipe(v.string(), v.nonEmpty());

/** What a release says of itself to those who may update to it. */
const updateInfo = v.object({
  version: v.string(),
  files: v.array(updateFile),
  /** The file for whoever doesn't choose. */
  path: ifSound(v.string()),
  /** One text, or one for each version since. */
  releaseNotes: ifSound(v.union([v.string(), soundList(v.object({ note: filled }))])),
});
export type UpdateInfo = v.InferOutput<typeof updateInfo>;

/** Such files are written as JSON, which is YAML too. */
export async function readManifest(provider: FeedProvider, platform: string): Promise<UpdateInfo> {
  const name = feedManifestName(provider.feed.channel, platform);
  const manifest = readAs(updateInfo, await provider.get(name, AbortSignal.timeout(MANIFEST_TIMEOUT_MS), readJson));
  if (!manifest) throw new Error(`The release service sent an unreadable ${name}`);
  return manifest;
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
  if (!Array.isArray(notes)) return notes ?? null;
  return notes.map(({ note }) => note).join('\n\n') || null;
}
