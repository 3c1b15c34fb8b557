/*
 * Looks up the project that a render was begun from, lays the render's output over its draft and
 * saves it, then refreshes the project query and tells the user.
 */
import { tr } from '../../i18n/index.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { toast } from '../toast.ts';
import { blankLongformDraft, type LongformDraft, type ProjectMode } from './draft.ts';
import { projectLibrary } from './project-library.ts';

export type FinishedBook = Pick<
  LongformDraft,
  'output' | 'outputScript' | 'outputMark' | 'outputChapters' | 'outputCachedChapters' | 'outputFailedChapters'
>;

/** Puts a finished book among the saved projects: another one has taken its place on the page. */
export async function putAside(
  mode: ProjectMode,
  title: string,
  begun: LongformDraft | null,
  finished: FinishedBook,
): Promise<void> {
  const saved = (await projectLibrary.list()).find(({ id }) => id === begun?.projectId);
  const name = saved?.name ?? (title.trim() || tr(`${mode}.untitled`));
  // The saved draft goes before `begun`, so what was saved meanwhile stays. `finished` is spread
  // last to replace the output fields; without a saved match the id is undefined and a new project
  // is made.
  const book = saved?.draft ?? begun ?? { ...blankLongformDraft(), title };
  await projectLibrary.save(name, mode, { ...book, ...finished }, saved?.id);
  await queryClient.invalidateQueries({ queryKey: queryKeys.longformProjects });
  toast.success(tr('audiobook.finished_aside', { name, place: tr('projects.title') }), { duration: 0 });
}
