import { useState } from 'react';
import type { TranscriptionEntry } from '#page/lib/dictation/transcription-history.ts';
import { useDebounced } from '#page/lib/hooks/use-debounced.ts';
import { useTranscriptionJob } from '#page/lib/transcripts/transcription-job.ts';
import { findTranscripts } from '../search.ts';

/** A transcript that opens at every letter would only be in the way. */
const SEARCH_PAUSE_MS = 300;

export interface TranscriptSelection {
  search: string;
  setSearch: (search: string) => void;
  /** What is really searched for, once typing rests. */
  query: string;
  found: readonly TranscriptionEntry[];
  selected: TranscriptionEntry | undefined;
  select: (id: number) => void;
}

/** The transcript that shows: what was chosen, else the newest one that is found. */
export function useSelectedTranscript(entries: readonly TranscriptionEntry[]): TranscriptSelection {
  const { savedId } = useTranscriptionJob();
  const [shownResult, setShownResult] = useState(savedId);
  const [search, setSearch] = useState('');
  const [chosen, select] = useState<number>();
  const query = useDebounced(search, SEARCH_PAUSE_MS).trim();
  const found = findTranscripts(entries, query);
  const selected = found.find(({ id }) => id === chosen) ?? found[0];

  if (savedId !== null && savedId !== shownResult) {
    // The result comes before the eyes, also when a search would hide it.
    setShownResult(savedId);
    select(savedId);
    setSearch('');
  } else if (selected?.id !== chosen) select(selected?.id);

  return { search, setSearch, query, found, selected, select };
}
