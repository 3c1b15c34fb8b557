import { tr } from '#page/i18n/index.ts';
import { sameJson } from '#shared/utils/same-json.ts';
import * as projectRoutes from '#shared/wire/routes/projects.ts';
import { apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { dubSession } from '../dubbing/dub-session.ts';
import { openDubProject } from '../dubbing/projects.ts';
import { blankLongformDraft, restoreLongformDraft, type ProjectMode, type LongformDraft } from '../longform/draft.ts';
import { longformSession, replaceLongform } from '../longform/longform-session.ts';
import { projectLibrary, type LongformProject } from '../longform/project-library.ts';
import type { WorkspaceAddress } from '../pages/addresses.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

export type ProjectKind = 'dub' | ProjectMode;

export interface ProjectLink {
  id: string;
  kind: ProjectKind;
}

export const workspaceOf = (kind: ProjectKind): WorkspaceAddress => `/${kind}`;

/** The work whose place a project takes: another object with every change to it. */
const workAt = (kind: ProjectKind): object =>
  kind === 'dub' ? dubSession.getState() : longformSession.getState().drafts[kind];

/** Whether the project is the one that is being worked on, saved or not. */
export const isOpen = ({ id, kind }: ProjectLink): boolean =>
  id === (kind === 'dub' ? dubSession.getState().project?.id : longformSession.getState().drafts[kind].projectId);

/** Where it is saved doesn't matter, nor that there is room for another line. */
const workIn = (draft: LongformDraft) => ({
  ...draft,
  projectId: null,
  lines: draft.lines.filter(({ text }) => text.trim() !== ''),
});

/** Whether something would be lost if a project of this kind was opened now. */
export function holdsWork(kind: ProjectKind): boolean {
  if (kind === 'dub') {
    const { isSaved, jobId, filename, segments } = dubSession.getState();
    if (isSaved) return false;
    return jobId !== null || filename !== '' || segments.length > 0;
  }
  const draft = longformSession.getState().drafts[kind];
  const projects = queryClient.getQueryData<LongformProject[]>(queryKeys.longformProjects);
  const saved = restoreLongformDraft(projects?.find(({ id }) => id === draft.projectId)?.draft);
  const work = workIn(draft);
  const [only, another] = queryClient.getQueryData<VoiceProfile[]>(queryKeys.profiles) ?? [];
  // Where there is one voice only, a document takes that by itself. Of several, somebody has chosen it.
  const taken = !another && draft.voice === only?.id ? draft.voice : null;
  const isKept = (kept: LongformDraft) => sameJson(work, workIn({ ...kept, voice: kept.voice ?? taken }));
  return !isKept(blankLongformDraft()) && !(saved && isKept(saved));
}

async function readProject({ id, kind }: ProjectLink, signal?: AbortSignal): Promise<() => boolean> {
  if (kind === 'dub') {
    const project = await apiJson(projectRoutes.read, { path: { id }, signal });
    return () => openDubProject(project);
  }
  const project = (await projectLibrary.list()).find((one) => one.id === id);
  if (!project) throw new Error(tr('projects.gone'));
  return () => replaceLongform(kind, { ...structuredClone(project.draft), projectId: id });
}

/**
 * Puts a saved project in the place of the work of its kind, as somebody has agreed to. Nothing is replaced that has
 * changed while the project was read, nor while something works on it.
 */
export async function openProject(link: ProjectLink, signal?: AbortSignal): Promise<void> {
  const agreed = workAt(link.kind);
  const open = await readProject(link, signal);
  signal?.throwIfAborted();
  if (longformSession.getState().active) throw new Error(tr('sidebarTools.wait'));
  if (workAt(link.kind) !== agreed) throw new Error(tr('projects.draft_changed'));
  if (!open()) throw new Error(tr('sidebarTools.wait'));
}
