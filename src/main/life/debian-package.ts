import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Build } from './build-facts.ts';

/** What Debian's package of the application brings beside it: see `scripts/package/debian`. */
export interface DebianPackage {
  /** Starts the application, after an update that is being installed. */
  program: string;
  /** Run as root, it puts another version in this one's place. */
  installer: string;
}

/** Undefined where the application was installed in another way. */
export function ownDebianPackage({ resources }: Pick<Build, 'resources'>): DebianPackage | undefined {
  if (!resources) return undefined;
  const place = dirname(resources);
  const installer = join(place, 'install-update');
  return existsSync(installer) ? { program: join(place, 'ondrelle'), installer } : undefined;
}
