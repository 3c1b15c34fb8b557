import * as v from 'valibot';
import { queryOptions, useQuery } from '@tanstack/react-query';
import { tr } from '#page/i18n/index.ts';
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
  if (!projects.some((project) => project.id === id)) throw new Error(tr('projects.gone'));
}

/** By the name of its error, as the store has it. */
const DAMAGED = 'DataError';
export const isDamaged = (error: unknown): boolean => error instanceof DOMException && error.name === DAMAGED;

function projectsIn(record: LongformDurableRecord | null): LongformProject[] {
  if (!record) return [];
  const { success, output } = v.safeParse(projectList, record.payload['projects']);
  if (!success) throw new DOMException('Invalid project library', DAMAGED);
  return output;
}

/** The stories and audiobooks that were put aside, the last saved first. Changes are made one after the other. */
export function createProjectLibrary(store: LongformStore, copies?: BookCopies) {
  const enqueue = createTurns();

  /** Nobody waits for the copies but the next change, and a quit. What fails here `completeCopies` mends. */
  const keepUp = (copy: (to: BookCopies) => Promise<unknown>) =>
    void enqueue(async () => copies && copy(copies)).catch((error: unknown) =>
      console.warn('[library] The copies could not follow', error),
    );

  const list = async (): Promise<LongformProject[]> => projectsIn(await store.read());

  function change(
    edit: (projects: LongformProject[]) => LongformProject[],
    first?: () => Promise<void> | undefined,
  ): Promise<LongformProject[]> {
    let made: Parameters<BookCopies['follow']> | undefined;
    const changed = enqueue(async () => {
      await first?.();
      let before: LongformProject[] = [];
      let projects = before;
      await store.change((record) => {
        before = projectsIn(record);
        projects = edit(before);
        return { schema: 1, payload: { projects } };
      });
      made = [before, projects];
      return projects;
    });
    keepUp(async (to) => made && to.follow(...made));
    return changed;
  }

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
    await change(
      (projects) => projects.filter((project) => project.id !== id),
      // Whatever ends the browser in between, a copy without its book would be taken for a lost one.
      () => copies?.remove(id),
    );
  }

  /** For what lacks a copy, such as the books of an older version. */
  const completeCopies = () =>
    keepUp(async (to) => {
      const [projects, writtenAt] = await Promise.all([list(), to.list()]);
      const isCopied = ({ id, updatedAt }: LongformProject) => (writtenAt.get(id) ?? -1) >= updatedAt;
      await to.follow(projects.filter(isCopied), projects);
    });

  /** Puts books back that have been lost. One that is there stays as it is, and what can't be read gives way. */
  async function takeBack(lost: readonly LongformProject[]): Promise<void> {
    await enqueue(async () => {
      const damaged = await list().then(() => false, isDamaged);
      if (damaged) await store.clear();
    });
    const byTime = lost.toSorted((one, other) => other.updatedAt - one.updatedAt);
    await change((projects) => [...projects, ...byTime.filter(({ id }) => !projects.some((one) => one.id === id))]);
  }

  function clear(): Promise<void> {
    return enqueue(async () => {
      await copies?.clear();
      await store.clear();
    });
  }

  /** Ends with the last change that was asked for until now, however it ended. */
  const flush = () => enqueue(async () => {});

  return { list, save, rename, remove, takeBack, completeCopies, clear, flush };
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
