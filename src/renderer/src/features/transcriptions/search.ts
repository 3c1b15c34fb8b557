import type { TranscriptionEntry } from '#page/lib/dictation/transcription-history.ts';
import { preferredTranscript } from '#page/lib/transcripts/transcript-text.ts';

/** Changing the case of hours of speech takes longer than looking through it. */
const searched = new WeakMap<TranscriptionEntry, string>();

function searchedText(entry: TranscriptionEntry): string {
  const known = searched.get(entry);
  if (known !== undefined) return known;
  const words = preferredTranscript(entry);
  const texts = words === entry.text ? [words, entry.language] : [words, entry.text, entry.language];
  const text = texts.join(' ').toLocaleLowerCase();
  searched.set(entry, text);
  return text;
}

export function findTranscripts(entries: readonly TranscriptionEntry[], query: string): readonly TranscriptionEntry[] {
  const wanted = query.trim().toLocaleLowerCase();
  return wanted ? entries.filter((entry) => searchedText(entry).includes(wanted)) : entries;
}
