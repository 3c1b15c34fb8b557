/*
 * Moves projects in and out as bundle files. On the way out, the backend packs a dub by its id,
 * while a story or audiobook is sent along as a whole document; the answer is then saved as a
 * local file. On the way in, a chosen file or a received bundle is unpacked by the backend and
 * passes through keepProject. That checks a longform document and saves it as a new project, while
 * a dub only needs the id that the backend gave.
 */
import { tr } from '#page/i18n/index.ts';
import { apiFetch, apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { saveLocalFile } from '#page/lib/files/save.ts';
import { tellSaved } from '#page/lib/files/tell-saved.ts';
import { restoreLongformDraft, type LongformDraft, type ProjectMode } from '#page/lib/longform/draft.ts';
import { noteImportedSound } from '#page/lib/longform/imported-sounds.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';
import { projectLibrary, type LongformProject } from '#page/lib/longform/project-library.ts';
import type { ProjectLink } from '#page/lib/projects/open-project.ts';
import { portableFilename } from '#shared/utils/portable-filename.ts';
import { isSoundDraft } from '#shared/utils/sound-draft.ts';
import { LARGEST_BUNDLE } from '#shared/wire/project-bundles.ts';
import type { ReceivedBundle, UnpackedProject } from '#shared/wire/projects.ts';
import * as bundleRoutes from '#shared/wire/routes/project-bundles.ts';

export interface ImportedProject extends ProjectLink {
  title: string;
  leftVoices: readonly string[];
}

/**
 * The backend's list holds other bundles as well; only those marked as incoming are passed on.
 */
export const listBundles = async (signal: AbortSignal): Promise<ReceivedBundle[]> =>
  (await apiJson(bundleRoutes.list, { signal })).filter(({ incoming }) => incoming);

const bundleName = (name: string): string => portableFilename(`${name}.odproject`, 'project');

/** As it stands now: what is open may be newer than what was saved of it. */
async function readBook(mode: ProjectMode, id: string): Promise<LongformProject> {
  // Throws if the project isn't in the library any more, for instance because it was deleted after
  // the page had listed it.
  const project = (await projectLibrary.list()).find((one) => one.id === id);
  if (!project) throw new Error(tr('projects.gone'));
  // The open draft of this mode replaces the saved one only if it belongs to the same project.
  // Title and other fields still come from the library.
  const draft = longformSession.getState().drafts[mode];
  return draft.projectId === id ? { ...project, draft } : project;
}

/** A long film takes minutes, in which somebody may go elsewhere: whoever then quits is asked. */
async function pack({ id, kind }: ProjectLink): Promise<Blob> {
  const endActivity = beginAppActivity('saving');
  try {
    const project = kind === 'dub' ? undefined : await readBook(kind, id);
    // A dub goes by its id alone, so the backend packs what it has saved; a book carries its
    // document in the request.
    const answer = await apiFetch(bundleRoutes.pack, {
      json: kind === 'dub' ? { kind, project_id: id } : { kind, project },
    });
    // Awaited inside the try, so the activity lasts until the whole file has been received and not
    // just until the answer begins.
    return await answer.blob();
  } finally {
    endActivity();
  }
}

/** Packs a project into one file and saves it where somebody wants it. */
export async function exportBundle({ name, ...project }: ProjectLink & { name: string }): Promise<void> {
  const saved = await saveLocalFile(await pack(project), bundleName(name));
  // Only an answer with a path is reported; any other outcome ends without a message.
  if ('path' in saved) tellSaved(saved);
}

/**
 * Voice profiles and the handoff are in the list along with the projects, so a change to any of
 * them shows up too.
 */
const CHANGED = [queryKeys.projects, queryKeys.longformProjects, queryKeys.profiles, queryKeys.projectHandoff];

export function refreshProjects(): void {
  for (const queryKey of CHANGED) void queryClient.invalidateQueries({ queryKey });
}

const isMode = (kind: unknown): kind is ProjectMode => kind === 'stories' || kind === 'audiobook';

/** The document of a bundle, without anything that isn't known here; who has sent it isn't to be believed. */
export function importedLongformDraft({ kind, title, project }: UnpackedProject): LongformDraft {
  // All conditions have to hold: a known longform kind, a title that isn't blank, and a sound
  // draft. The kind 'dub' fails here, so dubs must not be sent through this function.
  const sound = isMode(kind) && typeof title === 'string' && title.trim() !== '' && isSoundDraft(project?.draft);
  const restored = sound ? restoreLongformDraft(project.draft) : null;
  if (!restored) throw new Error(tr('mobile.handoff.invalid'));
  // An id from the sender's library means nothing here and might match another project, so the
  // draft starts without one.
  return { ...restored, projectId: null };
}

/** Puts what came among the saved projects, always as a new one. */
async function keepProject(unpacked: UnpackedProject): Promise<ImportedProject> {
  const { kind, title, projectId, left_voices: leftVoices = [] } = unpacked;
  if (kind !== 'dub') {
    const draft = importedLongformDraft(unpacked);
    // The library gives the id that is returned. The draft was checked before this, so a bundle
    // that is refused leaves nothing behind in the library.
    const { id } = await projectLibrary.save(title, kind, draft);
    noteImportedSound(draft.output);
    return { id, kind, title, leftVoices };
  }
  // Nothing is saved here for a dub: the project is known by the id in the answer, and without one
  // there would be nothing to open.
  if (!projectId) throw new Error(tr('mobile.errors.invalid_response'));
  return { id: projectId, kind, title, leftVoices };
}

export async function importBundle(file: File, allowVoices: boolean): Promise<ImportedProject> {
  // Checked before the upload, so a file that is too large fails at once. A file of exactly the
  // largest size is still accepted.
  if (file.size > LARGEST_BUNDLE) throw new Error(tr('mobile.errors.file'));
  // The slice covers the whole file and serves only to set its type to zip, whatever type the
  // browser gave it.
  return keepProject(
    await apiJson(bundleRoutes.unpack, {
      query: { allow_voices: allowVoices },
      file: file.slice(0, file.size, 'application/zip'),
    }),
  );
}

export const takeReceived = async (id: string): Promise<ImportedProject> =>
  keepProject(await apiJson(bundleRoutes.take, { path: { id } }));
