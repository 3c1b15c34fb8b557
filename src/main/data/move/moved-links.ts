import { basename, dirname, isAbsolute, join, normalize, relative, resolve } from 'node:path';
import { isReachable } from '#main/files/facts.ts';
import { canonical, within } from '#main/files/paths.ts';
import { notTheSame } from './copy-file.ts';
import type { ManifestEntry } from './manifest.ts';

/**
 * The same tree with links that lead to the same things from another place: into the tree from where they are, and out of
 * it by the whole path.
 */
export const withMovedLinks = (entries: readonly ManifestEntry[], source: string): Promise<ManifestEntry[]> =>
  Promise.all(
    entries.map(async (entry) => (entry.kind === 'link' ? { ...entry, link: await movedLink(entry, source) } : entry)),
  );

async function movedLink({ path, link }: ManifestEntry, source: string): Promise<string> {
  const from = dirname(join(source, path));
  const named = resolve(from, link);
  // The tree may be named by way of another link.
  const folder = await canonical(dirname(named));
  const leadsTo = folder ? join(folder, basename(named)) : named;
  if (!within(leadsTo, source)) return isAbsolute(link) ? link : named;
  const inside = relative(from, leadsTo) || '.';
  return normalize(link) === inside ? link : inside;
}

/** Throws when a link that led somewhere does not any more. One that is broken already may stay so. */
export async function assertLinksLead(entries: readonly ManifestEntry[], source: string, copy: string): Promise<void> {
  for (const { path, kind } of entries) {
    if (kind !== 'link') continue;
    const [before, now] = await Promise.all([source, copy].map((root) => isReachable(join(root, path))));
    if (before && !now) throw notTheSame();
  }
}
