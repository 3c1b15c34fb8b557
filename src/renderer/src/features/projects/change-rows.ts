/*
 * Renames and deletes what the project library shows. A row may stand for several things at once,
 * and deleteRow removes each one that is present through the module that owns it. Parts of the
 * interface that still point at something deleted are put right afterwards: open drafts, the take
 * and the player dock.
 */
import { tr } from '#page/i18n/index.ts';
import { deleteBatchJob } from '#page/lib/backend/batch-jobs.ts';
import { removeTranscription } from '#page/lib/dictation/transcription-history.ts';
import { dubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { deleteDub, renameDub } from '#page/lib/dubbing/saved-dubs.ts';
import { editLongform, longformSession } from '#page/lib/longform/longform-session.ts';
import { projectLibrary } from '#page/lib/longform/project-library.ts';
import { forgetExport } from '#page/lib/projects/export-history.ts';
import { deleteFinishedBook } from '#page/lib/projects/finished-books.ts';
import type { ProjectLink } from '#page/lib/projects/open-project.ts';
import { deleteHistoryItem } from '#page/lib/takes/history.ts';
import { closeDockOf } from '#page/lib/takes/now-playing.ts';
import { removeProfile } from '#page/lib/voices/profiles.ts';
import { withdrawTake } from '#page/speech/takes/withdraw-take.ts';
import type { LibraryRow } from './library-rows.ts';

/**
 * Names a render as a source of playback. Whatever starts the playback must use the same string,
 * or closeDockOf won't find it: job 42 gives "projects-render-42".
 */
export const renderSource = (id: string): string => `projects-render-${id}`;

/** The page is locked meanwhile; this is for what began between the question and its answer. */
export function requireRest({ kind }: ProjectLink): void {
  // The two kinds have separate locks, so a running dub doesn't hold back a book, nor the other
  // way round.
  if (kind === 'dub' ? dubLocked() : longformSession.getState().active) throw new Error(tr('sidebarTools.wait'));
}

export async function renameProject(project: ProjectLink, name: string): Promise<void> {
  requireRest(project);
  if (project.kind === 'dub') await renameDub(project.id, name.trim());
  else await projectLibrary.rename(project.id, name);
}

/** What is being worked on stays, also when its project goes: it is saved as a new one next time. */
export async function deleteProject({ id, kind }: ProjectLink): Promise<void> {
  // Ends here for a dub; the draft handling below concerns only the library of books.
  if (kind === 'dub') return deleteDub(id);
  await projectLibrary.remove(id);
  // Runs after the removal, so a removal that fails leaves the drafts linked. Only a draft with
  // this very id is cut loose, and its content stays open.
  for (const mode of ['stories', 'audiobook'] as const)
    if (longformSession.getState().drafts[mode].projectId === id) editLongform(mode, { projectId: null });
}

export async function deleteRow({
  project,
  profile,
  transcript,
  take,
  exported,
  render,
  film,
}: LibraryRow): Promise<void> {
  // The steps run one after another, and the first that fails ends the rest. What was deleted
  // before it stays deleted.
  if (project) await deleteProject(project);
  if (profile) await removeProfile(profile.id);
  if (transcript) removeTranscription(transcript.id);
  if (film) await deleteBatchJob(film);
  if (exported) await forgetExport(exported.id);
  if (take) {
    // The take is withdrawn from the page only once its history item is gone, so a failed deletion
    // leaves it in place.
    await deleteHistoryItem(take);
    withdrawTake(take.id);
  }
  if (render) {
    await deleteFinishedBook(render.job_id);
    closeDockOf(renderSource(render.job_id));
  }
}
