import { getBridge } from '../bridge.ts';
import type { LongformProject } from './project-library.ts';

/** Where the saved books lie once more. */
export interface BookCopies {
  /** Brings them up to a change of the library. One that can't be written keeps back no other. */
  follow(before: readonly LongformProject[], after: readonly LongformProject[]): Promise<void>;
  /** What there is, with the time at which it was written. */
  list(): Promise<ReadonlyMap<string, number>>;
  remove(id: string): Promise<void>;
  clear(): Promise<void>;
}

const bytesOf = (project: LongformProject) => new TextEncoder().encode(JSON.stringify(project));

/** With the host, outside the browser's database: one wrong byte there costs all of it. A guest's browser has no host. */
export const hostCopies: BookCopies = {
  async follow(before, after) {
    const host = getBridge()?.books;
    if (!host) return;
    const ids = new Set(after.map(({ id }) => id));
    for (const { id } of before) if (!ids.has(id)) await host.removeCopy(id);
    const failures: unknown[] = [];
    for (const project of after.filter((one) => !before.includes(one)))
      await host.keepCopy(project.id, bytesOf(project)).catch((error: unknown) => failures.push(error));
    if (failures.length > 0) throw failures[0];
  },
  list: async () =>
    new Map((await getBridge()?.books.listCopies())?.map(({ id, writtenAt }) => [id, writtenAt] as const)),
  remove: async (id) => getBridge()?.books.removeCopy(id),
  clear: async () => getBridge()?.books.removeCopies(),
};
