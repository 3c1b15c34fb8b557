/*
 * Brings saved work, finished files and voices from their separate sources into one list of rows
 * with the same shape. `libraryRows` builds and sorts the list; the `kind` of a row then picks its
 * label and icon from the tables and decides which filter shows it. `matchesFilter` and
 * `countRows` share `isProject`, so the number beside 'all' agrees with the rows that this filter
 * lets through.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import {
  AudioLines,
  BookOpen,
  Download,
  FileText,
  Film,
  Fingerprint,
  Folder,
  Mic,
  type LucideIcon,
} from 'lucide-react';
import type { PlainKey, Translate } from '#page/i18n/index.ts';
import type { TranscriptionEntry } from '#page/lib/dictation/transcription-history.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { nameLanguages } from '#page/lib/languages/name-languages.ts';
import type { LongformProject } from '#page/lib/longform/project-library.ts';
import { exportMode, exportName } from '#page/lib/projects/export-history.ts';
import { projectRows, type LibraryFilter, type RowKind } from '#page/lib/projects/library-kinds.ts';
import type { ProjectLink } from '#page/lib/projects/open-project.ts';
import { shownLanguage } from '#page/lib/transcripts/transcript-language.ts';
import { preferredTranscript } from '#page/lib/transcripts/transcript-text.ts';
import type { BatchJob } from '#shared/wire/batch.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import type { TimeStamp } from '#shared/wire/time-stamp.ts';
import type { DubProject, ExportRecord } from '#shared/wire/projects.ts';
import type { FinishedBook } from '#shared/wire/narration.ts';
import { renderRecipe } from './render-recipe.ts';

/**
 * Typed by `LibraryFilter`, so a new filter doesn't compile until it has a label and an icon here.
 */
export const filterLabels: Readonly<Record<LibraryFilter, { label: PlainKey; icon: LucideIcon }>> = {
  all: { label: 'projects.all_projects', icon: Folder },
  dub: { label: 'projects.dub_projects', icon: Film },
  stories: { label: 'projects.stories', icon: AudioLines },
  audiobooks: { label: 'projects.audiobooks', icon: BookOpen },
  profiles: { label: 'projects.voice_profiles', icon: Fingerprint },
  transcripts: { label: 'projects.transcripts', icon: Mic },
  history: { label: 'projects.history', icon: AudioLines },
  exports: { label: 'projects.exports', icon: Download },
};

/** What one of them is. A voice's subtitle tells it more exactly. */
export const rowLabels: Readonly<Record<Exclude<RowKind, 'profiles'>, PlainKey>> = {
  dub: 'projects.dub',
  stories: 'projects.story',
  audiobooks: 'projects.audiobook',
  transcripts: 'projects.transcription',
  history: 'projects.generated_audio',
  exports: 'projects.export',
};

/**
 * The same icons as in `filterLabels`, except for transcripts: `FileText` marks one of them, and
 * `Mic` their filter.
 */
export const rowIcons: Readonly<Record<RowKind, LucideIcon>> = {
  dub: Film,
  stories: AudioLines,
  audiobooks: BookOpen,
  profiles: Fingerprint,
  transcripts: FileText,
  history: AudioLines,
  exports: Download,
};

/** One thing that somebody made. */
export interface LibraryRow {
  /**
   * Has to be unique in the whole list, while two sources may use the same id. The prefix keeps
   * them apart, as in `dub:7` and `film:7`.
   */
  key: string;
  name: string;
  /**
   * Doesn't tell which optional field is set: a row of kind 'dub' may be a saved project, the open
   * dub or a film from the queue.
   */
  kind: RowKind;
  subtitle: string;
  /** In epoch milliseconds; 0 when it isn't known. */
  updatedAt: number;
  /** Where it came from: one of these. */
  project?: ProjectLink;
  /** It is the open dub, which has something that isn't saved. Without a project nothing of it is. */
  unsaved?: boolean;
  profile?: VoiceProfile;
  transcript?: TranscriptionEntry;
  take?: HistoryTake;
  exported?: ExportRecord;
  render?: FinishedBook;
  /** It was dubbed by the queue. */
  film?: BatchJob;
}

/** The open dub, while it has something that isn't saved. */
export interface UnsavedDub {
  name: string;
  /**
   * With an id, the row of that project is marked as changed. Undefined means it was never saved,
   * and it gets a row of its own.
   */
  projectId: string | undefined;
}

export interface LibrarySources {
  dubs: readonly DubProject[];
  unsavedDub: UnsavedDub | null;
  books: readonly LongformProject[];
  voices: readonly VoiceProfile[];
  transcripts: readonly TranscriptionEntry[];
  takes: readonly HistoryTake[];
  exports: readonly ExportRecord[];
  renders: readonly FinishedBook[];
  films: readonly BatchJob[];
}

/**
 * A stamp that gives no time becomes 0, which sorts the row to the end and shows no date.
 */
const timeOf = (stamp: TimeStamp | null | undefined): number => stampToMs(stamp) ?? 0;

/** Codes of the languages that a film of the queue is there in. */
export const dubbedInto = ({ outputs }: BatchJob): string[] => Object.keys(outputs ?? {});

/** Everything there is, the newest first; what is open and was never saved stands above it. */
export function libraryRows(t: Translate, locale: string, sources: LibrarySources): LibraryRow[] {
  // With no unsaved dub, or one without an id, `unsavedDub?.projectId` is undefined. That equals
  // no project's id, so no saved dub is marked as changed.
  const { unsavedDub } = sources;
  // A take knows its voice by id. The map gives the name without a search through the voices for
  // each take, and undefined if that voice isn't there.
  const voices = new Map(sources.voices.map(({ id, name }) => [id, name]));
  // Names fall back with `||`, so an empty text counts as missing: a take goes by its text, then
  // by the name of its source, then by a general label. Just the dubs and books get `project`,
  // which is what makes a row one that can be opened.
  const rows: LibraryRow[] = [
    ...sources.dubs.map(({ id, name, updated_at: saved }) => ({
      key: `dub:${id}`,
      name,
      kind: 'dub' as const,
      subtitle: t(id === unsavedDub?.projectId ? 'sidebar.changed_since_saved' : 'projects.dub'),
      updatedAt: timeOf(saved),
      project: { id, kind: 'dub' as const },
      unsaved: id === unsavedDub?.projectId,
    })),
    ...sources.books.map(({ id, name, mode, updatedAt }) => ({
      key: `${mode}:${id}`,
      name,
      kind: mode === 'stories' ? ('stories' as const) : ('audiobooks' as const),
      subtitle: t('clone.script'),
      updatedAt,
      project: { id, kind: mode },
    })),
    ...sources.voices.map((profile) => ({
      key: `profile:${profile.id}`,
      name: profile.name,
      kind: 'profiles' as const,
      subtitle: t(profile.kind === 'design' ? 'projects.designed_voice' : 'projects.cloned_voice'),
      updatedAt: timeOf(profile.created_at),
      profile,
    })),
    ...sources.transcripts.map((transcript) => ({
      key: `transcript:${transcript.id}`,
      name: preferredTranscript(transcript) || t('projects.transcription'),
      kind: 'transcripts' as const,
      subtitle: shownLanguage(transcript.language, locale),
      updatedAt: timeOf(transcript.timestamp),
      transcript,
    })),
    ...sources.takes.map((take) => ({
      key: `take:${take.id}`,
      name: take.text || take.source_name || t('projects.generated_audio'),
      kind: 'history' as const,
      subtitle: joinFacts([
        voices.get(take.profile_id ?? ''),
        take.language ? shownLanguage(take.language, locale) : take.mode,
      ]),
      updatedAt: timeOf(take.created_at),
      take,
    })),
    ...sources.exports.map((exported) => {
      // An export without a known mode gets an empty subtitle, as there is no key to translate.
      const mode = exportMode(exported);
      return {
        key: `export:${exported.id}`,
        name: exportName(exported) || t('projects.export'),
        kind: 'exports' as const,
        subtitle: mode ? t(mode) : '',
        updatedAt: timeOf(exported.created_at),
        exported,
      };
    }),
    ...sources.renders.map((render) => {
      // Any type other than 'story' counts as an audiobook, in the kind and in the name for an
      // untitled one.
      const isStory = render.type === 'story';
      // A finished book is matched to its project by the `output` of the draft, and the first
      // match counts. It borrows the name if its own title is missing or blank; the row doesn't
      // get `project`, so it isn't opened as one.
      const project = sources.books.find(({ draft }) => draft.output === render.output);
      return {
        key: `render:${render.job_id}`,
        name: render.title?.trim() || project?.name || t(isStory ? 'stories.untitled' : 'audiobook.untitled'),
        kind: isStory ? ('stories' as const) : ('audiobooks' as const),
        subtitle: renderRecipe(render),
        updatedAt: timeOf(render.created_at),
        render,
      };
    }),
    ...sources.films.map((film) => ({
      key: `film:${film.id}`,
      name: film.filename,
      kind: 'dub' as const,
      subtitle: nameLanguages(dubbedInto(film), locale),
      updatedAt: timeOf(film.finished_at ?? film.created_at),
      film,
    })),
  ];
  // One row or none. An unsaved dub that has a project id is already among the rows above, and
  // would stand there twice.
  const open: LibraryRow[] =
    unsavedDub && unsavedDub.projectId === undefined
      ? [
          {
            key: 'open-dub',
            name: unsavedDub.name,
            kind: 'dub',
            subtitle: t('projects.not_saved'),
            updatedAt: 0,
            unsaved: true,
          },
        ]
      : [];
  // The open dub is kept out of the sorting, where its time of 0 would put it last. For the
  // others, times of 200, 0 and 300 come out as 300, 200 and 0; equal times keep the order of the
  // sources.
  return [...open, ...rows.toSorted((one, other) => other.updatedAt - one.updatedAt)];
}

/** Whether it stands in its workspace alone, where nothing can be deleted yet. */
export const isOnlyOpen = ({ unsaved, project }: LibraryRow): boolean => unsaved === true && !project;

/**
 * The cast is for the compiler: `includes` on the narrower list wouldn't accept a kind that may be
 * missing from it.
 */
const isProject = (kind: RowKind) => (projectRows as readonly RowKind[]).includes(kind);

/**
 * 'all' stands for all projects, not for all rows. A kind outside `projectRows` shows under its
 * own filter alone.
 */
export const matchesFilter = (kind: RowKind, filter: LibraryFilter): boolean =>
  filter === 'all' ? isProject(kind) : kind === filter;

export function countRows(rows: readonly LibraryRow[]): Record<LibraryFilter, number> {
  // Each filter starts at 0, so a kind without rows has a number to show as well.
  const counts = { all: 0, dub: 0, stories: 0, audiobooks: 0, profiles: 0, transcripts: 0, history: 0, exports: 0 };
  for (const { kind } of rows) {
    counts[kind] += 1;
    // Two rows of a kind in `projectRows` and three of a kind outside it make `all` 2, not 5.
    if (isProject(kind)) counts.all += 1;
  }
  return counts;
}
