import type { TranscriptionEntry } from '#page/lib/dictation/transcription-history.ts';
import { fold } from '#page/lib/format/fold.ts';
import { preferredTranscript } from '#page/lib/transcripts/transcript-text.ts';

/** Folding hours of speech takes longer than looking through it. */
const searched = new WeakMap<TranscriptionEntry, string>();

function searchedText(entry: TranscriptionEntry): string {
  const known = searched.get(entry);
  if (known !== undefined) return known;
  const words = preferredTranscript(entry);
  const texts = words === entry.text ? [words, entry.language] : [words, entry.text, entry.language];
  const text = fold(texts.join(' '));
  searched.set(entry, text);
  return text;
}

export function findTranscripts(entries: readonly TranscriptionEntry[], query: string): readonly TranscriptionEntry[] {
  const wanted = fold(query.trim());
  return wanted ? entries.filter((entry) => searchedText(entry).includes(wanted)) : entries;
}
