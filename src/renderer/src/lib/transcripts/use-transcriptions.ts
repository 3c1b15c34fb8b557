import { useEffect, useState } from 'react';
import {
  loadTranscriptions,
  subscribeTranscriptions,
  type TranscriptionEntry,
} from '../dictation/transcription-history.ts';

/** The history, newest first, as this window and the others change it. */
export function useTranscriptions(): readonly TranscriptionEntry[] {
  const [entries, setEntries] = useState(loadTranscriptions);
  useEffect(() => subscribeTranscriptions(setEntries), []);
  return entries;
}
