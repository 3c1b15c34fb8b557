import { renameSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';

/** A hidden file or folder of the updater, on the same disk as the application's own file. */
export const besideAppImage = (file: string, name: 'update' | 'next' | 'trial'): string =>
  join(dirname(file), `.${basename(file)}.${name}`);

/**
 * A new version is tried before it takes the place of the one before, which watches it meanwhile (see
 * `scripts/package/start.sh`). If it ends and has said none of this, it has failed, and the old version goes on.
 */
export interface Trial {
  /** This version has come up, and stays. */
  pass(): void;
  /** It was ended before anybody could see how it does: the next start tries it again. */
  postpone(): void;
}

/** Undefined for a version that has its place. */
export function takeTrial(env: NodeJS.ProcessEnv): Trial | undefined {
  const { ONDRELLE_TRIAL_FOR: file } = env;
  // Not for those that this application starts.
  delete env['ONDRELLE_TRIAL_FOR'];
  if (!file) return undefined;
  const tried = besideAppImage(file, 'trial');
  return {
    pass: () => renameSync(tried, file),
    postpone: () => renameSync(tried, besideAppImage(file, 'next')),
  };
}
