import * as v from 'valibot';
import { queryOptions, useQuery } from '@tanstack/react-query';
import { createTurns } from '#shared/utils/in-turn.ts';
import { usually, growing } from '#shared/utils/stored.ts';
import {
  createIndexedDbLongformStore,
  type LongformDurableRecord,
  type LongformStore,
} from '../storage/indexed-db-longform-store.ts';
import { saveBeforeQuit } from '../storage/page-storage.ts';
import { hostCopies, type BookCopies } from './book-copies.ts';
import { projectMode, type LongformDraft, type ProjectMode } from './draft.ts';
import { queryKeys } from '../api/query-keys.ts';

/** As far as it can be told from others: `restoreLongformDraft` reads the document once it is opened. */
const anyDraft = v.object({ script: v.string(), lines: v.array(v.unknown()) });
export const longformProject = growing({
  id: v.string(),
  name: v.string(),
  mode: projectMode,
  /** In epoch milliseconds. */
  updatedAt: usually(v.number(), 0),
  draft: v.custom<LongformDraft>((draft) => v.is(anyDraft, draft)),
});
export type LongformProject = v.InferOutput<typeof longformProject>;
const projectList = v.array(longformProject);

function requireName(name: string): string {
  const trimmed = name.trim();
  if (!trimmed) throw new Error('Project name is required');
  return trimmed;
}

function requireProject(projects: readonly LongformProject[], id: string): void {
  if (!projects.some((project) => project.id === id)) throw new Error('Project no longer exists');
}

function projectsIn(record: LongformDurableRecord | null): LongformProject[] {
  if (!record) return [];
  const { success, output } = v.safeParse(projectList, record.payload['projects']);
  if (!success) throw new Error('Invalid project library');
  return output;
}

/** The stories and audiobooks that were put aside, the last saved first. Changes are made one after the other. */
export function createProjectLibrary(store: LongformStore, copies?: BookCopies) {
  const enqueue = createTurns();

  /** The next start mends what fails here. */
  const keepUp = (copy: () => Promise<void>) =>
    void enqueue(copy).catch((error: unknown) => console.warn('[library] A copy could not be made', error));

  const list = async (): Promise<LongformProject[]> => projectsIn(await store.read());

  const change = (edit: (projects: LongformProject[]) => LongformProject[]) =>
    enqueue(async () => {
      let before: LongformProject[] = [];
      let projects: LongformProject[] = [];
      await store.change((record) => {
        before = projectsIn(record);
        projects = edit(before);
        return { schema: 1, payload: { projects } };
      });
      // The work is safe already: nobody waits for the copies but the next change, and a quit.
      if (copies) keepUp(() => copies.follow(before, projects));
      return projects;
    });

  /** Without an id it becomes a new project. The draft is kept as it is at this moment. */
  async function save(
    name: string,
    mode: ProjectMode,
    draft: LongformDraft,
    id?: string | null,
  ): Promise<LongformProject> {
    const projectId = id || crypto.randomUUID();
    const copy: LongformDraft = { ...structuredClone(draft), projectId };
    const [saved] = await change((projects) => {
      const project = { id: projectId, name: requireName(name), mode, updatedAt: Date.now(), draft: copy };
      if (id) requireProject(projects, id);
      return [project, ...projects.filter((other) => other.id !== projectId)];
    });
    return saved!;
  }

  async function rename(id: string, name: string): Promise<void> {
    await change((projects) => {
      const renamed = { name: requireName(name), updatedAt: Date.now() };
      requireProject(projects, id);
      return projects.map((project) => (project.id === id ? { ...project, ...renamed } : project));
    });
  }

  async function remove(id: string): Promise<void> {
    await change((projects) => projects.filter((project) => project.id !== id));
  }

  /** Puts books back that have been lost. One that is there stays as it is. */
  async function takeBack(lost: readonly LongformProject[]): Promise<void> {
    const byTime = lost.toSorted((one, other) => other.updatedAt - one.updatedAt);
    await change((projects) => [...projects, ...byTime.filter(({ id }) => !projects.some((one) => one.id === id))]);
  }

  async function clear(): Promise<void> {
    await enqueue(() => store.clear());
    if (copies) keepUp(() => copies.clear());
  }

  /** Ends with the last change that was asked for until now, however it ended. */
  const flush = () => enqueue(async () => {});

  return { list, save, rename, remove, takeBack, clear, flush };
}

export const projectLibrary = createProjectLibrary(
  createIndexedDbLongformStore(undefined, 'ondrelle.electron.longform.projects'),
  hostCopies,
);
saveBeforeQuit(projectLibrary.flush);

export const longformProjectsQuery = queryOptions({
  queryKey: queryKeys.longformProjects,
  queryFn: projectLibrary.list,
});

/** The saved projects for a page. */
export const useLongformProjects = () => useQuery(longformProjectsQuery);
