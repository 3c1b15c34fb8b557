/*
 * Acts on the long document being written: its cast, voices, output choices and last result, which
 * of the two modes is open, and the library of saved projects. Small edits are patches handed to
 * the root store, while whole drafts are read from the session by mode and put in through
 * replaceLongform, which can refuse. Changes to the library go through one helper that fetches the
 * project list again before the action ends. Where an action changes projectMode, it does so last,
 * after the call that replaces or opens the draft has returned.
 */
import { queryClient } from '#page/lib/api/query-client.ts';
import {
  blankLongformDraft,
  type CastMember,
  type LongformDraft,
  type LongformOverrides,
  type ProjectMode,
} from '#page/lib/longform/draft.ts';
import { longformSession, replaceLongform } from '#page/lib/longform/longform-session.ts';
import { longformProjectsQuery, projectLibrary } from '#page/lib/longform/project-library.ts';
import { holdsWork, openProject } from '#page/lib/projects/open-project.ts';
import type { KeptElsewhere } from './kept-elsewhere.ts';
import type { SetState } from './slice.ts';

/**
 * Spread under a new lastOutput, so that the script and chapters of an earlier output don't stay
 * beside it.
 */
const noOutput = { lastOutput: '', lastOutputScript: '', lastOutputChapters: [] };

const initial = {
  /** Which of the two documents the fields are those of. */
  projectMode: 'stories' as ProjectMode,
  /** The saved copy could not be read; nothing is saved until the next start. */
  longformPersistenceError: false,
};
type LongformState = typeof initial & KeptElsewhere;

/** Changes the library, and shows everybody what is in it now. */
async function inLibrary<Result>(change: () => Promise<Result>): Promise<Result> {
  // The change comes first: when it rejects, no list is fetched and the caller gets the error. A
  // staleTime of 0 makes the list already held count as out of date.
  const result = await change();
  await queryClient.fetchQuery({ ...longformProjectsQuery, staleTime: 0 });
  return result;
}

/** The story or audiobook being written, and those put aside. */
export const createLongformSlice = (set: SetState<LongformState>, get: () => LongformState) => ({
  ...initial,
  // A known id keeps its place and the fields that the patch leaves out; a new one goes to the
  // end, with defaults for what it doesn't give.
  upsertCastMember: (member: Partial<CastMember> & { id: string }) =>
    set(({ cast }) => ({
      cast: cast.some(({ id }) => id === member.id)
        ? cast.map((known) => (known.id === member.id ? { ...known, ...member } : known))
        : [...cast, { name: '', color: '', profileId: null, ...member }],
    })),
  removeCastMember: (id: string) => set(({ cast }) => ({ cast: cast.filter((member) => member.id !== id) })),
  setCharacterVoice: (castId: string, profileId: string | null) =>
    set(({ cast }) => ({ cast: cast.map((member) => (member.id === castId ? { ...member, profileId } : member)) })),
  setProjectMeta: (patch: LongformDraft['metadata']) => set(({ meta }) => ({ meta: { ...meta, ...patch } })),
  setVoiceCast: (name: string, profileId: string | null) =>
    set(({ voiceCast }) => {
      // The old entry is taken out first, so that null leaves no key behind: { Ann: 'a', Bob: 'b'
      // } with Ann set to null becomes { Bob: 'b' }.
      const { [name]: _before, ...rest } = voiceCast;
      return { voiceCast: profileId ? { ...rest, [name]: profileId } : rest };
    }),
  setOutputPrefs: (patch: Partial<Pick<LongformState, 'outputFormat' | 'loudness' | 'language' | 'defaultVoice'>>) =>
    set(patch),
  setLongformOverrides: (patch: Partial<LongformOverrides>) =>
    set(({ overrides }) => ({ overrides: { ...overrides, ...patch } })),
  setLastOutput: (lastOutput: string) => set({ ...noOutput, lastOutput }),
  setLastOutputSnapshot: (
    lastOutput: string,
    lastOutputScript: string,
    lastOutputChapters: LongformDraft['outputChapters'],
  ) => set({ lastOutput, lastOutputScript, lastOutputChapters }),
  /** Makes the open story an audiobook, or the other way round, unless that would take the place of unsaved work. */
  convertMode(mode: ProjectMode): void {
    const { projectMode: before } = get();
    if ((mode !== 'stories' && mode !== 'audiobook') || mode === before || holdsWork(mode)) return;
    // The draft is put in its new place before the old place is blanked; a refusal returns here
    // with the source still whole.
    if (!replaceLongform(mode, longformSession.getState().drafts[before])) return;
    replaceLongform(before, blankLongformDraft());
    set({ projectMode: mode });
  },

  async saveProject(name?: string): Promise<void> {
    const { projectMode: mode, currentProjectId } = get();
    const draft = longformSession.getState().drafts[mode];
    const { id } = await inLibrary(() => projectLibrary.save(name || 'Untitled', mode, draft, currentProjectId));
    // Another project may have been opened during the save, and its id must not be overwritten.
    if (get().currentProjectId === currentProjectId) set({ currentProjectId: id });
  },
  async loadProject(id: string): Promise<void> {
    const project = (await projectLibrary.list()).find((one) => one.id === id);
    if (!project) return;
    await openProject({ id, kind: project.mode });
    set({ projectMode: project.mode });
  },
  newProject(mode: ProjectMode = 'stories'): void {
    if (replaceLongform(mode, blankLongformDraft())) set({ projectMode: mode });
  },
  async deleteProject(id: string): Promise<void> {
    await inLibrary(() => projectLibrary.remove(id));
    // The draft itself is left as it is; with a null id, its next save names no existing project.
    if (get().currentProjectId === id) set({ currentProjectId: null });
  },
  renameProject: (id: string, name: string): Promise<void> => inLibrary(() => projectLibrary.rename(id, name)),
});
