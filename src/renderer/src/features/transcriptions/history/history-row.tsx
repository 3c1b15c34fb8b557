/*
 * Shows one saved transcript as a button with the start of its text and a line of facts below. A
 * click reports the entry's id, and the parent decides what is selected. The row scrolls itself
 * into view when it becomes selected, which matters when the selection changes without a click.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { memo, useEffect, useRef } from 'react';
import { tallRow } from '#page/components/ui/list-row.ts';
import { useTranslation } from '#page/i18n/index.ts';
import type { TranscriptionEntry } from '#page/lib/dictation/transcription-history.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import { formatLength } from '#page/lib/format/seconds.ts';
import { shownLanguage } from '#page/lib/transcripts/transcript-language.ts';
import { preferredTranscript } from '#page/lib/transcripts/transcript-text.ts';

/** More than two lines hold; laying out hours of speech would hold the page up. */
const SHOWN_CHARACTERS = 300;

interface HistoryRowProps {
  entry: TranscriptionEntry;
  selected: boolean;
  onSelect: (id: number) => void;
}

export const HistoryRow = memo(function HistoryRow({ entry, selected, onSelect }: HistoryRowProps) {
  const { t, i18n } = useTranslation();
  const { id, language, duration_s: seconds, timestamp } = entry;
  const row = useRef<HTMLButtonElement>(null);
  // With 'nearest' a row that is already in full view does not move, so clicking it does not make
  // the list jump.
  useEffect(() => {
    if (selected) row.current?.scrollIntoView({ block: 'nearest' });
  }, [selected]);
  // A length of zero gives false here and is not formatted as a time.
  const facts = [
    formatRelative(timestamp, i18n.language),
    shownLanguage(language, i18n.language),
    seconds > 0 && formatLength(seconds, { tight: true }),
  ];
  // An empty transcript is still empty after the cut, so the text for no speech takes its place.
  return (
    <button ref={row} type="button" className={tallRow} aria-pressed={selected} onClick={() => onSelect(id)}>
      <span dir="auto" className="line-clamp-2 text-page-start">
        {preferredTranscript(entry).slice(0, SHOWN_CHARACTERS) || t('capture.no_speech')}
      </span>
      <span className="block pt-0.5 text-xs text-muted-foreground">{joinFacts(facts)}</span>
    </button>
  );
});
