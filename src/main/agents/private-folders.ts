import { lstat, mkdtemp, readdir, rm, rmdir } from 'node:fs/promises';
import { join } from 'node:path';

type Kind = 'dub-agent' | 'repair-api';

/** What a host that was killed has left behind is known by its number. */
const NAME = /^ondrelle-(dub-agent|repair-api)-(\d+)-/;

/** What agents and their tools have to read as files lies in a folder of its own, for this user's eyes only. */
export const makePrivateFolder = (root: string, kind: Kind): Promise<string> =>
  mkdtemp(join(root, `ondrelle-${kind}-${process.pid}-`));

/** By the names of what the application has put into the folder of a repair. */
export const REPAIR_FILES = {
  context: 'context.json',
  mcp: 'mcp.json',
  openCode: 'opencode.json',
  prompt: 'request.md',
} as const;

export async function removePrivateFolder(folder: string, kind: Kind): Promise<void> {
  if (kind === 'dub-agent') return await rm(folder, { recursive: true, force: true }).catch(() => {});
  for (const name of Object.values(REPAIR_FILES)) await rm(join(folder, name), { force: true }).catch(() => {});
  // Agents work in it: what one has made there for the person stays.
  await rmdir(folder).catch(() => {});
}

/** To be called before this host makes the first of its own. */
export async function removeLeftFolders(root: string): Promise<void> {
  for (const name of await readdir(root)) {
    const [, kind, owner] = NAME.exec(name) ?? [];
    if (!kind || isAtWork(Number(owner))) continue;
    const folder = join(root, name);
    const { uid } = await lstat(folder);
    // Others may write here, too, and lay out a link to somewhere else.
    if (process.getuid && uid !== process.getuid()) continue;
    await removePrivateFolder(folder, kind as Kind);
  }
}

function isAtWork(host: number): boolean {
  if (host === process.pid) return false;
  try {
    return process.kill(host, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ESRCH';
  }
}
