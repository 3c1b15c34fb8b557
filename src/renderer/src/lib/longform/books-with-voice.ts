import { bookName } from './begun-books.ts';
import { restoreLongformDraft, type LongformDraft, type ProjectMode } from './draft.ts';
import type { LongformProject } from './project-library.ts';

export interface BookWithVoice {
  /** The saved project's; for an open document its mode. */
  id: string;
  mode: ProjectMode;
  /** Empty for one without a title. */
  name: string;
}

const speaksWith = ({ voice, cast, voiceCast, lines }: LongformDraft, profileId: string): boolean =>
  [voice, ...Object.values(voiceCast), ...[...cast, ...lines].map((speaker) => speaker.profileId)].includes(profileId);

/** The stories and audiobooks that have given a saved voice a part: those that were put aside, and the open ones. */
export function booksWithVoice(
  profileId: string,
  saved: readonly LongformProject[],
  open: Readonly<Record<ProjectMode, LongformDraft>>,
): BookWithVoice[] {
  const kept = saved.filter((project) => {
    const draft = restoreLongformDraft(project.draft);
    return draft && speaksWith(draft, profileId);
  });
  const modes = (Object.keys(open) as ProjectMode[]).filter(
    (mode) => speaksWith(open[mode], profileId) && !kept.some(({ id }) => id === open[mode].projectId),
  );
  return [
    ...modes.map((mode) => ({ id: mode, mode, name: bookName(mode, open[mode].title, open[mode]) })),
    ...kept.map(({ id, mode, name }) => ({ id, mode, name })),
  ];
}
