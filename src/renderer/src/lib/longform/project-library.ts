import * as v from 'valibot';
import { queryOptions, useQuery } from '@tanstack/react-query';
import { createTurns } from '#shared/utils/in-turn.ts';
import { usually, growing } from '#shared/utils/stored.ts';
import { createIndexedDbLongformStore, type LongformStore } from '../storage/indexed-db-longform-store.ts';
import { saveBeforeQuit } from '../storage/page-storage.ts';
import { projectMode, type LongformDraft, type ProjectMode } from './draft.ts';
import { queryKeys } from '../api/query-keys.ts';

/** As far as it can be told from others: `restoreLongformDraft` reads the document once it is opened. */
const anyDraft = v.object({ script: v.string(), lines: v.array(v.unknown()) });
const project = growing({
  id: v.string(),
  name: v.string(),
  mode: projectMode,
  /** In epoch milliseconds. */
  updatedAt: usually(v.number(), 0),
  draft: v.custom<LongformDraft>((draft) => v.is(anyDraft, draft)),
});
export type LongformProject = v.InferOutput<typeof project>;
const projectList = v.array(project);

function requireName(name: string): string {
  const trimmed = name.trim();
  if (!trimmed) throw new Error('Project name is required');
  return trimmed;
}

function requireProject(projects: readonly LongformProject[], id: string): void {
  if (!projects.some((project) => project.id === id)) throw new Error('Project no longer exists');
}

/** The stories and audiobooks that were put aside, the last saved first. Changes are made one after the other. */
export function createProjectLibrary(store: LongformStore) {
  const enqueue = createTurns();

  async function list(): Promise<LongformProject[]> {
    const record = await store.read();
    if (!record) return [];
    const { success, output } = v.safeParse(projectList, record.payload['projects']);
    if (!success) throw new Error('Invalid project library');
    return output;
  }

  const change = (edit: (projects: LongformProject[]) => LongformProject[]) =>
    enqueue(async () => {
      const projects = edit(await list());
      await store.write({ schema: 1, payload: { projects } });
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

  const clear = () => enqueue(() => store.clear());

  /** Ends with the last change that was asked for until now, however it ended. */
  const flush = () => enqueue(async () => {});

  return { list, save, rename, remove, clear, flush };
}

export const projectLibrary = createProjectLibrary(
  createIndexedDbLongformStore(undefined, 'ondrelle.electron.longform.projects'),
);
saveBeforeQuit(projectLibrary.flush);

/** They are there without a backend, too. */
export const longformProjectsQuery = queryOptions({
  queryKey: queryKeys.longformProjects,
  queryFn: projectLibrary.list,
  networkMode: 'always',
});

/** The saved projects for a page. */
export const useLongformProjects = () => useQuery(longformProjectsQuery);
