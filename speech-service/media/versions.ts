import { statSync } from 'node:fs';
import { run } from '#node/programs/run.ts';

const ANSWER_MS = 5000;

/** By path and time of change: an update under the same path is asked again. */
const known = new Map<string, Promise<string | undefined>>();

/** What a program says its version is; undefined when it can't run, or is another program. */
export function versionOf(path: string, args: readonly string[], pattern: RegExp): Promise<string | undefined> {
  const key = `${path}\0${modifiedAt(path)}`;
  let version = known.get(key);
  if (!version) {
    version = run(path, args, { timeoutMs: ANSWER_MS }).then(({ code, output, errors }) => {
      if (code === 0) return pattern.exec((output + errors).trimStart())?.[1];
      // It may only have been slow to start.
      known.delete(key);
      return undefined;
    });
    known.set(key, version);
  }
  return version;
}

export const mediaVersion = (tool: string, path: string): Promise<string | undefined> =>
  versionOf(path, ['-version'], new RegExp(`^${tool} version (\\S+)`));

function modifiedAt(path: string) {
  try {
    return statSync(path).mtimeMs;
  } catch {
    return 0;
  }
}
