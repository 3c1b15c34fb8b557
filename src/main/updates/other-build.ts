import { readFileSync, unwatchFile, watchFile } from 'node:fs';
import type { BuildFacts } from '#main/life/build-facts.ts';

const LOOK_MS = 3000;

type Named = Pick<BuildFacts, 'version' | 'commit'>;

/**
 * Tells the version of another build that was laid over the running one, as a package manager does; undefined when the
 * same one is back. The running application goes on with what it has loaded.
 */
export function watchForOtherBuild(
  factsFile: string,
  running: Named,
  tell: (version: string | undefined) => void,
  everyMs = LOOK_MS,
): () => void {
  const look = () => {
    let found: Named;
    try {
      found = JSON.parse(readFileSync(factsFile, 'utf8')) as Named;
    } catch {
      // It is just being replaced, or the application removed.
      return;
    }
    tell(found.version === running.version && found.commit === running.commit ? undefined : found.version);
  };
  watchFile(factsFile, { interval: everyMs, persistent: false }, look);
  return () => unwatchFile(factsFile, look);
}
