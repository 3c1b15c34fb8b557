/*
 * Gathers the library and searches it. `useLibrary` joins seven fetched lists with the transcripts
 * and the open unsaved dub into one array of rows, and sums up their loading, errors and retry.
 * `useFoundRows` then narrows those rows by words and by kind. Both lean on stable references: a
 * list that changes identity on every render would have the rows and their search words built anew
 * each time.
 */
import { useEffect, useMemo } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { useFinishedFilms } from '#page/lib/backend/batch-jobs.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { useDubProjects } from '#page/lib/dubbing/saved-dubs.ts';
import { fold } from '#page/lib/format/fold.ts';
import { clearImportedSounds } from '#page/lib/longform/imported-sounds.ts';
import { useLongformProjects } from '#page/lib/longform/project-library.ts';
import { useExportHistory } from '#page/lib/projects/export-history.ts';
import { useFinishedBooks } from '#page/lib/projects/finished-books.ts';
import { materialRows, projectRows, type LibraryFilter, type RowKind } from '#page/lib/projects/library-kinds.ts';
import { useHistory } from '#page/lib/takes/history.ts';
import { useTranscriptions } from '#page/lib/transcripts/use-transcriptions.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { countRows, libraryRows, matchesFilter, type LibraryRow, type UnsavedDub } from './library-rows.ts';

const NONE: readonly never[] = [];

function useUnsavedDub(): UnsavedDub | null {
  const projectId = useDub(({ project }) => project?.id);
  // Empty unless a job is open and `isSaved` is exactly false, so an unknown state does not count
  // as unsaved. The project's name goes before the file's.
  const name = useDub(({ jobId, isSaved, project, filename }) =>
    jobId === null || isSaved !== false ? '' : (project?.name ?? filename),
  );
  // Keeps the same object while both values stay the same, since it is a dependency of the rows.
  return useMemo(() => (name ? { name, projectId } : null), [name, projectId]);
}

/** Everything that somebody has made, from wherever it is kept. */
export function useLibrary() {
  const { t, i18n } = useTranslation();
  const { language } = i18n;
  const transcripts = useTranscriptions();
  const unsavedDub = useUnsavedDub();
  const dubList = useDubProjects();
  const bookList = useLongformProjects();
  const voiceList = useProfiles();
  const takeList = useHistory();
  const exportList = useExportHistory();
  const renderList = useFinishedBooks();
  const filmList = useFinishedFilms();
  const { data: dubs = NONE } = dubList;
  const { data: books = NONE } = bookList;
  const { data: voices = NONE } = voiceList;
  const { data: takes = NONE } = takeList;
  const { data: exports = NONE } = exportList;
  const { data: renders = NONE } = renderList;
  const { data: films = NONE } = filmList;
  const rows = useMemo(
    () => libraryRows(t, language, { dubs, unsavedDub, books, voices, transcripts, takes, exports, renders, films }),
    [t, language, dubs, unsavedDub, books, voices, transcripts, takes, exports, renders, films],
  );
  // Runs after the first render and again whenever `books` is another array.
  useEffect(() => runRendererTask('Clear imported sounds', clearImportedSounds), [books]);
  // Transcripts and the open dub are not among these, so they take no part in `loading`, `error`
  // or `retry`.
  const lists = [dubList, bookList, voiceList, takeList, exportList, renderList, filmList];
  return {
    rows,
    voices,
    loading: lists.some(({ isLoading }) => isLoading),
    error: lists.find(({ error }) => error)?.error ?? null,
    // Fetches every list again, not just the one that failed.
    retry: () => void Promise.all(lists.map((list) => list.refetch())),
  };
}

export interface FoundRows {
  found: LibraryRow[];
  /** How many more a search finds behind other filters, for each kind that has any. */
  elsewhere: readonly { kind: RowKind; count: number }[];
}

/** The rows that a filter and a search leave. Their words are made ready once, with the first letter. */
export function useFoundRows(rows: readonly LibraryRow[], filter: LibraryFilter, search: string): FoundRows {
  // Folded in the same way as the words of the rows, so that the two can be compared.
  const query = fold(search.trim());
  const searching = query !== '';
  // Depends on whether there is a search, not on its text, so further letters reuse the map. It is
  // keyed by the row objects themselves and made from the same `rows`, which is why the lookup
  // below may use `!`.
  const words = useMemo(
    () => new Map(searching ? rows.map((row) => [row, fold(`${row.name} ${row.subtitle}`)]) : []),
    [rows, searching],
  );
  // Counts before it filters, so that matches of hidden kinds are known. If five rows match and
  // the filter admits two, `found` has those two and `elsewhere` shares the other three among
  // their kinds. Without a search `elsewhere` is empty.
  return useMemo(() => {
    const matching = searching ? rows.filter((row) => words.get(row)!.includes(query)) : rows;
    const counts = countRows(matching);
    return {
      found: matching.filter(({ kind }) => matchesFilter(kind, filter)),
      elsewhere: [...projectRows, ...materialRows]
        .filter((kind) => searching && !matchesFilter(kind, filter) && counts[kind] > 0)
        .map((kind) => ({ kind, count: counts[kind] })),
    };
  }, [rows, filter, searching, words, query]);
}
