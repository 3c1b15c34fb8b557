import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { releaseAddresses, type ReleaseAddresses } from './releases.ts';

/** What the build was given to find its updates, in a file that only such a build has. */
export function readReleaseAddresses(resources: string): ReleaseAddresses | undefined {
  try {
    return v.parse(releaseAddresses, JSON.parse(readFileSync(join(resources, 'app-update.yml'), 'utf8')));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') console.error('[updater] unreadable settings', error);
    return undefined;
  }
}
