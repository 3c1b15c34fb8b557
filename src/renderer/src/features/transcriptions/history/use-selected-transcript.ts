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
  found: readonly TranscriptionEntry[];
  selected: TranscriptionEntry | undefined;
  /** Has just come while the page shows: somebody has waited for it. */
  arrived: number | undefined;
  select: (id: number) => void;
  /** Brings a new transcript before the eyes, also when a search would hide it. */
  show: (id: number) => void;
}

/** The transcript that shows: what was chosen, else the newest one that is found. */
export function useSelectedTranscript(entries: readonly TranscriptionEntry[]): TranscriptSelection {
  const { savedId } = useTranscriptionJob();
  const [shownResult, setShownResult] = useState(savedId);
  const [search, setSearch] = useState('');
  const [chosen, select] = useState<number>();
  const [arrived, setArrived] = useState<number>();
  const rested = useDebounced(search, SEARCH_PAUSE_MS);
  const found = findTranscripts(entries, search && rested);
  const selected = found.find(({ id }) => id === chosen) ?? found[0];

  const show = (id: number) => {
    select(id);
    setArrived(id);
    setSearch('');
  };
  if (savedId !== null && savedId !== shownResult && entries.some(({ id }) => id === savedId)) {
    setShownResult(savedId);
    show(savedId);
  } else if (selected?.id !== chosen) select(selected?.id);

  const choose = (id: number) => {
    select(id);
    setArrived(undefined);
  };
  return { search, setSearch, found, selected, arrived, select: choose, show };
}
