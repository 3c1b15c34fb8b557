/*
 * Merges the saved dubs and the longform projects into one short list, newest first, in a common
 * shape that can be handed to the code that opens projects.
 */
import { useDubProjects } from '#page/lib/dubbing/saved-dubs.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { useLongformProjects, type LongformProject } from '#page/lib/longform/project-library.ts';
import type { ProjectLink } from '#page/lib/projects/open-project.ts';
import type { DubProject } from '#shared/wire/projects.ts';

/**
 * Also the limit for exports and voices in the recent work.
 */
export const SHOWN = 4;

export interface RecentProject extends ProjectLink {
  name: string;
  /** In epoch milliseconds. */
  changed: number;
}

/** The projects that were saved last, whatever kind they are of. */
export function newestProjects(dubs: readonly DubProject[], books: readonly LongformProject[]): RecentProject[] {
  // Dub stamps are converted so that both sources compare in milliseconds; one that can't be read
  // counts as 0 and sorts last. Changes at 300 (dub), 500 and 100 (books) come out as 500, 300,
  // 100.
  return [
    ...dubs.map(({ id, name, updated_at: saved }) => ({
      id,
      name,
      kind: 'dub' as const,
      changed: stampToMs(saved) ?? 0,
    })),
    ...books.map(({ id, name, mode, updatedAt }) => ({ id, name, kind: mode, changed: updatedAt })),
  ]
    .toSorted((one, other) => other.changed - one.changed)
    .slice(0, SHOWN);
}

export function useRecentProjects(): RecentProject[] {
  // Each source is empty until its data is there, so one can show before the other.
  const { data: dubs = [] } = useDubProjects();
  const { data: books = [] } = useLongformProjects();
  return newestProjects(dubs, books);
}
