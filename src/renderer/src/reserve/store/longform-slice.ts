import {
  DEFAULT_OVERRIDES,
  type CastMember,
  type LongformOverrides,
  type ProjectMode,
} from '#page/lib/longform/draft.ts';
import {
  NARRATOR,
  newProjectId,
  projectModeOf,
  SLICE_DEFAULTS,
  type DocumentFields,
  type LongformProject,
  type StoryLine,
} from './documents.ts';
import type { SetState } from './slice.ts';

const noOutput = { lastOutput: '', lastOutputScript: '', lastOutputChapters: [] as Record<string, unknown>[] };

const initial = {
  ...SLICE_DEFAULTS,
  ...noOutput,
  projectMode: 'stories' as ProjectMode,
  /** The saved document could not be read; nothing is saved until the next start. */
  longformPersistenceError: false,
  storyTracks: [] as StoryLine[],
  cast: [NARRATOR],
  storyProjects: [] as LongformProject[],
  currentProjectId: null as string | null,
};
type LongformState = typeof initial;

const documentOf = (source: Partial<DocumentFields>): DocumentFields =>
  structuredClone(
    Object.fromEntries(
      Object.entries(SLICE_DEFAULTS).map(([key, standard]) => [key, source[key as keyof DocumentFields] ?? standard]),
    ) as DocumentFields,
  );

const storyLine = ({ id, character, text, profileId, emotion, speed }: StoryLine): StoryLine => ({
  id,
  character,
  text,
  profileId,
  emotion,
  speed,
});

/** The story or audiobook being written, and those put aside. */
export const createLongformSlice = (set: SetState<LongformState>) => ({
  ...initial,
  setStoryTracks: (storyTracks: StoryLine[]) => set({ storyTracks }),
  setCast: (cast: CastMember[]) => set({ cast }),
  setScript: (script: string) => set({ script }),
  upsertCastMember: (member: Partial<CastMember> & { id: string }) =>
    set(({ cast }) => ({
      cast: cast.some(({ id }) => id === member.id)
        ? cast.map((known) => (known.id === member.id ? { ...known, ...member } : known))
        : [...cast, { name: '', color: '', profileId: null, ...member }],
    })),
  removeCastMember: (id: string) => set(({ cast }) => ({ cast: cast.filter((member) => member.id !== id) })),
  setCharacterVoice: (castId: string, profileId: string | null) =>
    set(({ cast }) => ({ cast: cast.map((member) => (member.id === castId ? { ...member, profileId } : member)) })),
  setProjectMeta: (patch: Record<string, unknown>) => set(({ meta }) => ({ meta: { ...meta, ...patch } })),
  setLexicon: (lexicon: Record<string, unknown>) => set({ lexicon: { ...lexicon } }),
  setVoiceCast: (name: string, profileId: string | null) =>
    set(({ voiceCast }) => {
      const { [name]: _before, ...rest } = voiceCast;
      return { voiceCast: profileId ? { ...rest, [name]: profileId } : rest };
    }),
  setOutputPrefs: (patch: Partial<Pick<DocumentFields, 'outputFormat' | 'loudness' | 'language' | 'defaultVoice'>>) =>
    set((state) => ({
      outputFormat: patch.outputFormat ?? state.outputFormat,
      loudness: patch.loudness ?? state.loudness,
      language: patch.language ?? state.language,
      defaultVoice: patch.defaultVoice === undefined ? state.defaultVoice : patch.defaultVoice,
    })),
  setLongformOverrides: (patch: Partial<LongformOverrides>) =>
    set(({ overrides }) => ({ overrides: { ...overrides, ...patch } })),
  setCoverRef: (ref: Record<string, unknown> | null) => set({ coverRef: ref && { ...ref } }),
  setLastOutput: (lastOutput: string) => set({ ...noOutput, lastOutput }),
  setLastOutputSnapshot: (lastOutput: string, lastOutputScript: string, chapters: Record<string, unknown>[]) =>
    set({ lastOutput, lastOutputScript, lastOutputChapters: chapters.map((chapter) => ({ ...chapter })) }),
  convertMode: (mode: ProjectMode) => set(mode === 'stories' || mode === 'audiobook' ? { projectMode: mode } : {}),

  saveProject: (name?: string) =>
    set((state) => {
      const id = state.currentProjectId ?? newProjectId();
      const project: LongformProject = {
        ...documentOf(state),
        id,
        name: name || 'Untitled',
        mode: state.projectMode,
        cast: structuredClone(state.cast),
        tracks: state.storyTracks.map(storyLine),
        updatedAt: Date.now(),
      };
      const known = state.storyProjects.some((other) => other.id === id);
      return {
        currentProjectId: id,
        storyProjects: known
          ? state.storyProjects.map((other) => (other.id === id ? project : other))
          : [...state.storyProjects, project],
      };
    }),
  loadProject: (id: string) =>
    set(({ storyProjects }) => {
      const project = storyProjects.find((other) => other.id === id);
      if (!project) return {};
      return {
        ...documentOf(project),
        ...noOutput,
        overrides: { ...DEFAULT_OVERRIDES, ...project.overrides },
        storyTracks: (project.tracks ?? []).map(storyLine),
        cast: structuredClone(project.cast ?? [NARRATOR]),
        projectMode: projectModeOf(project.mode),
        currentProjectId: id,
      };
    }),
  newProject: (mode?: ProjectMode) =>
    set({
      ...documentOf({}),
      ...noOutput,
      storyTracks: [],
      cast: [{ ...NARRATOR }],
      projectMode: projectModeOf(mode),
      currentProjectId: null,
    }),
  deleteProject: (id: string) =>
    set(({ storyProjects, currentProjectId }) => ({
      storyProjects: storyProjects.filter((project) => project.id !== id),
      currentProjectId: currentProjectId === id ? null : currentProjectId,
    })),
  renameProject: (id: string, name: string) =>
    set(({ storyProjects }) => ({
      storyProjects: storyProjects.map((project) => (project.id === id ? { ...project, name } : project)),
    })),
});
