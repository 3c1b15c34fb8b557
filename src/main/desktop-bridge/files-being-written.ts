import { readFileSync, readdirSync, readlinkSync, realpathSync } from 'node:fs';
import { basename, dirname } from 'node:path';

const ACCESS_MODE = 0o3;

/**
 * The files of a folder that a program of this user still has open for writing: a copy may pause for as long as it likes.
 * Only Linux tells; elsewhere there are none.
 */
export function filesBeingWritten(folder: string): ReadonlySet<string> {
  const real = realpathSync(folder);
  const names = new Set<string>();
  for (const process of listOf('/proc').filter((name) => /^\d+$/.test(name)))
    for (const file of listOf(`/proc/${process}/fd`)) {
      const path = unlessGone(() => readlinkSync(`/proc/${process}/fd/${file}`));
      if (path && dirname(path) === real && isForWriting(`/proc/${process}/fdinfo/${file}`)) names.add(basename(path));
    }
  return names;
}

function isForWriting(info: string): boolean {
  const flags = /^flags:\s*([0-7]+)/m.exec(unlessGone(() => readFileSync(info, 'utf8')) ?? '')?.[1];
  return flags !== undefined && (Number.parseInt(flags, 8) & ACCESS_MODE) !== 0;
}

const listOf = (folder: string): string[] => unlessGone(() => readdirSync(folder)) ?? [];

/** Programs end at any moment, and those of others are none of ours. */
function unlessGone<T>(read: () => T): T | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}
