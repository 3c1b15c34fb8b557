import { useMutation, useQuery } from '@tanstack/react-query';
import { useStore } from 'zustand';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';
import { longformSession } from '../longform/longform-session.ts';
import { useDubLocked } from './dub-lock.ts';
import { dubSession, type DubProject } from './dub-session.ts';
import { attachDubProject, detachDubProject, projectPayload } from './projects.ts';

const pathOf = (id: string) => `/projects/${encodeURIComponent(id)}`;

export function useDubProjects() {
  return useQuery({
    queryKey: queryKeys.projects,
    queryFn: ({ signal }) => apiJson<DubProject[]>('/projects', { signal }),
    enabled: useBackendReachable(),
  });
}

/** Whether work is under way during which the open dub is neither saved nor replaced. */
export function useDubProjectsLocked(): boolean {
  const narrating = useStore(longformSession, ({ active }) => active !== null);
  return useDubLocked() || narrating;
}

interface SaveOrder {
  name: string;
  asNew: boolean;
}

async function saveDub({ name, asNew }: SaveOrder): Promise<void> {
  const session = dubSession.getState();
  const payload = projectPayload(session, name);
  const [path, method] = session.project && !asNew ? [pathOf(session.project.id), 'PUT'] : ['/projects', 'POST'];
  const { id } = await apiJson<{ id: string }>(path, { method, body: JSON.stringify(payload) });
  attachDubProject(session, { ...payload, id });
}

/** The save that is out. A second press of the button comes before it is disabled, and would make a second project. */
let saving: Promise<void> | null = null;

/** Saves the open dub to its project, or to a new one. */
export function useSaveDub() {
  return useMutation({
    mutationFn: (order: SaveOrder) => (saving ??= saveDub(order).finally(() => (saving = null))),
    onSuccess: () => void queryClient.invalidateQueries({ queryKey: queryKeys.projects }),
  });
}

export async function renameDub(id: string, name: string): Promise<void> {
  await apiJson(pathOf(id), { method: 'PATCH', body: JSON.stringify({ name }) });
  const session = dubSession.getState();
  if (session.project?.id === id) attachDubProject(session, { ...session.project, name });
}

/** The open dub stays, and is saved as a new one next time. */
export async function deleteDub(id: string): Promise<void> {
  await apiFetch(pathOf(id), { method: 'DELETE' });
  detachDubProject(id);
}
