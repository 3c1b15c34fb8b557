import { useMutation, useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { tr } from '#page/i18n/index.ts';
import { apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';
import { longformSession } from '../longform/longform-session.ts';
import { usePages } from '../pages/use-pages.ts';
import { useDubLocked } from './dub-lock.ts';
import { dubSession, type DubProject } from './dub-session.ts';
import { attachDubProject, openDubProject, projectPayload } from './projects.ts';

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

/** Opens a saved dub in the place of the one at work, unless that has changed since somebody agreed to it. Leaving the page gives up. */
export function useOpenDub() {
  const { navigate } = usePages();
  const request = useRef<AbortController>(undefined);
  useEffect(() => () => request.current?.abort(), []);
  return useMutation({
    mutationFn: async (id: string) => {
      const { signal } = (request.current = new AbortController());
      const agreed = dubSession.getState();
      const project = await apiJson<DubProject>(pathOf(id), { signal });
      signal.throwIfAborted();
      if (longformSession.getState().active) throw new Error(tr('sidebarTools.wait'));
      if (dubSession.getState() !== agreed) throw new Error(tr('projects.draft_changed'));
      if (!openDubProject(project)) throw new Error(tr('sidebarTools.wait'));
    },
    onSuccess: () => navigate('/dub'),
  });
}
