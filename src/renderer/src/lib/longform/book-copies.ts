import { getBridge } from '../bridge.ts';
import type { LongformProject } from './project-library.ts';

/** Where the saved books lie once more. */
export interface BookCopies {
  /** Brings them up to a change of the library. */
  follow(before: readonly LongformProject[], after: readonly LongformProject[]): Promise<void>;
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
    for (const project of after) if (!before.includes(project)) await host.keepCopy(project.id, bytesOf(project));
  },
  clear: async () => getBridge()?.books.removeCopies(),
};
