import { useMutation, useQuery } from '@tanstack/react-query';
import { tr } from '#page/i18n/index.ts';
import * as projectRoutes from '#shared/wire/routes/projects.ts';
import { ApiError } from '../api/api-error.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';
import { useNarrating } from '../longform/longform-session.ts';
import { useDubLocked } from './dub-lock.ts';
import { dubSession, patch, useDub } from './dub-session.ts';
import { attachDubProject, detachDubProject, projectPayload, projectSession, renameLinkedProject } from './projects.ts';
import { saysSame } from './saved-fields.ts';
import type { DubSession } from './session-fields.ts';
import { askWhichStays } from './save-question.ts';

/** Finds out from its project whether the open dub has changed, where an earlier version hasn't noted it. */
async function recallSaved(): Promise<void> {
  const session = dubSession.getState();
  const { project, isSaved } = session;
  if (!project || isSaved !== undefined) return;
  const saved = await apiJson(projectRoutes.read, { path: { id: project.id } }).catch((error: unknown) =>
    error instanceof ApiError && error.status === 404 ? null : undefined,
  );
  const now = dubSession.getState();
  // Without an answer the next list asks again.
  if (saved === undefined || now.project !== project || now.isSaved !== undefined) return;
  patch({ isSaved: saved !== null && saysSame(now, projectSession(saved)) });
}

export function useDubProjects() {
  return useQuery({
    queryKey: queryKeys.projects,
    queryFn({ signal }) {
      void recallSaved();
      return apiJson(projectRoutes.list, { signal });
    },
    enabled: useBackendReachable(),
  });
}

/** Whether work is under way during which the open dub is neither saved nor replaced. */
export function useDubProjectsLocked(): boolean {
  const narrating = useNarrating();
  return useDubLocked() || narrating;
}

interface SaveOrder {
  name: string;
  asNew: boolean;
}

/**
 * `overwrites`: also what another device has saved since the dub was opened here. While that is asked, another window may
 * open another dub: `session` stays the one that was asked about.
 */
async function saveDub(
  { name, asNew }: SaveOrder,
  session: DubSession = dubSession.getState(),
  overwrites = false,
): Promise<void> {
  const { project } = session;
  const json = projectPayload(session, name);
  // Other backends may write it out, and compare nothing.
  const opened = typeof project?.updated_at === 'number' && !overwrites ? project.updated_at : undefined;
  try {
    const { id, updated_at } = await (project && !asNew
      ? apiJson(projectRoutes.save, { path: { id: project.id }, json: { ...json, updated_at: opened } })
      : apiJson(projectRoutes.create, { json }));
    attachDubProject(session, { ...json, id, updated_at });
  } catch (error) {
    if (!(error instanceof ApiError && error.status === 409)) throw error;
    const choice = await askWhichStays(name);
    if (choice === null) throw new DOMException('Not saved', 'AbortError');
    return saveDub({ name, asNew: choice === 'both' }, session, true);
  }
}

/** The save that is out. A second press of the button comes before it is disabled, and would make a second project. */
let saving: Promise<void> | null = null;

const saveOnce = (order: SaveOrder): Promise<void> =>
  (saving ??= saveDub(order).finally(() => {
    saving = null;
    void queryClient.invalidateQueries({ queryKey: queryKeys.projects });
  }));

/** Saves the open dub to its project, or to a new one. */
export const useSaveDub = () => useMutation({ mutationFn: saveOnce });

/** For what is about to take the open dub's place: it fails unless all of the dub is saved now. */
export async function saveDubFirst(): Promise<void> {
  const { project, filename } = dubSession.getState();
  await saveOnce({ name: project?.name ?? filename, asNew: false });
  if (!dubSession.getState().isSaved) throw new Error(tr('projects.draft_changed'));
}

/** Whether the open dub can be saved now, and has something that its project lacks. */
export function useUnsavedDub(): boolean {
  const locked = useDubProjectsLocked();
  return useDub(({ jobId, isSaved }) => jobId !== null && !isSaved) && !locked;
}

export async function renameDub(id: string, name: string): Promise<void> {
  const { updated_at } = await apiJson(projectRoutes.rename, { path: { id }, json: { name } });
  renameLinkedProject(id, { name, updated_at });
}

/** The open dub stays, and is saved as a new one next time. */
export async function deleteDub(id: string): Promise<void> {
  await apiFetch(projectRoutes.remove, { path: { id } });
  detachDubProject(id);
}
