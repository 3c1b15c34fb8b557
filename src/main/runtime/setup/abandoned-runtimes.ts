import { rm, rmdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { DataDirectoryHost } from '#main/backend/data-directory.ts';
import { samePath } from '#main/files/paths.ts';
import { runtimeInstallInterrupted } from '#main/runtime/install/markers.ts';
import { holdsUsersData } from './clean-project.ts';
import { ownEntries } from './made-roots.ts';
import type { RuntimeLocationStore } from './runtime-location.ts';

/**
 * Removes installations that never ended, once a runtime works in another folder: they fill the disk that was too small for
 * them. `project`: the one that works.
 */
export async function removeAbandonedRuntimes(
  project: string,
  location: RuntimeLocationStore,
  host: Omit<DataDirectoryHost, 'cwd'>,
): Promise<void> {
  const { scopedRoot } = location;
  const inUse = scopedRoot && join(scopedRoot, 'tmp');
  for (const made of [{ root: location.defaultRoot, existing: [] }, ...location.made]) {
    const abandoned = join(made.root, 'project');
    if (samePath(made.root, dirname(project), host.platform)) continue;
    if (!(await runtimeInstallInterrupted(abandoned)) || holdsUsersData(abandoned, host)) continue;
    // The project has the mark by which a removal that is cut off is taken up again.
    for (const entry of ownEntries(made).toReversed()) {
      if (entry !== inUse) await rm(entry, { recursive: true, force: true, maxRetries: 5 });
    }
    await rmdir(made.root).catch(() => {});
  }
}
