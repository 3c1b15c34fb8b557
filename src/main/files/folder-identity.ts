import { randomUUID } from 'node:crypto';
import { lstat, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import * as v from 'valibot';
import { refusal } from '#shared/utils/known-failure.ts';

const IDENTITY_PROBE_RETRY_MS = [10, 100, 1000];

/**
 * Tells a folder from another one in its place: when it was made, to the nanosecond. The numbers of disks and files would
 * not do, for a drive that is connected again has others.
 */
export const identity = v.string();
export type Identity = v.InferOutput<typeof identity>;

const readIdentity = async (path: string) => {
  const { birthtimeNs, ctimeNs } = await lstat(path, { bigint: true });
  return { identity: String(birthtimeNs), birthtimeNs, ctimeNs };
};

export const identityOf = async (path: string): Promise<Identity> => (await readIdentity(path)).identity;

/** False also when nothing is there. */
export const hasIdentity = async (path: string, identity: Identity): Promise<boolean> =>
  (await identityOf(path).catch(() => undefined)) === identity;

/**
 * For a folder on whose identity a later removal relies. Some file systems know no time of birth, and some give the time
 * of the last change for it: that shows only once the folder changes.
 */
export async function stableDirectoryIdentity(folder: string): Promise<Identity> {
  for (const wait of [0, ...IDENTITY_PROBE_RETRY_MS]) {
    await sleep(wait);
    const before = await readIdentity(folder);
    if (before.birthtimeNs === 0n) break;
    if (before.birthtimeNs !== before.ctimeNs) return before.identity;
    const marker = join(folder, `.ondrelle-identity-${randomUUID()}`);
    await writeFile(marker, '', { flag: 'wx' });
    await rm(marker);
    const after = await readIdentity(folder);
    if (after.birthtimeNs !== before.birthtimeNs) break;
    if (after.ctimeNs !== before.ctimeNs) return after.identity;
  }
  throw refusal('identity_unavailable');
}
