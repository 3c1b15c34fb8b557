/*
 * Lists the saved transcripts in a sidebar with a search field, and offers to export or clear them
 * at the foot. Search text, matches and the chosen entry all come from `selection`, so the panel
 * holds none of them itself. The foot works on the whole history and not on the matches, and its
 * only state is whether the question about clearing is open.
 */
import { AudioLines, Download, History, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { SearchField } from '#page/components/search-field.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Empty } from '#page/components/ui/empty.tsx';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { clearTranscriptions, type TranscriptionEntry } from '#page/lib/dictation/transcription-history.ts';
import { toast } from '#page/lib/toast.ts';
import { exportTranscripts } from '#page/lib/transcripts/export-transcripts.ts';
import { HistoryRow } from './history-row.tsx';
import type { TranscriptSelection } from './use-selected-transcript.ts';

interface HistoryPanelProps {
  entries: readonly TranscriptionEntry[];
  selection: TranscriptSelection;
  /** Something is being written down: nothing is cleared meanwhile. */
  locked: boolean;
}

/** All that was written down so far, newest first. */
export function HistoryPanel({ entries, selection, locked }: HistoryPanelProps) {
  const { t } = useTranslation();
  // `selected` is taken out of `found`, so the rows can compare entries by reference and need not
  // compare ids.
  const { search, setSearch, found, selected, select } = selection;
  // Emptiness is judged by all entries and not by the matches. A search that finds nothing thus
  // leaves the search field in place, and the text can be changed again.
  return (
    <SecondarySidebar
      title={t('projects.history')}
      icon={<History aria-hidden />}
      meta={entries.length}
      variant="library"
      className="ps-0"
      footer={entries.length > 0 && <HistoryTools entries={entries} locked={locked} />}
    >
      {entries.length === 0 ? (
        <Empty icon={<AudioLines aria-hidden />}>{t('transcriptions.empty_title')}</Empty>
      ) : (
        <>
          <div className="px-2 pb-2">
            <SearchField label={t('transcriptions.search_placeholder')} value={search} onValueChange={setSearch} />
          </div>
          {found.map((entry) => (
            <HistoryRow key={entry.id} entry={entry} selected={entry === selected} onSelect={select} />
          ))}
        </>
      )}
    </SecondarySidebar>
  );
}

/**
 * Gets the full list, so the export and the number in the question cover entries that a search
 * hides at the moment.
 */
function HistoryTools({ entries, locked }: Omit<HistoryPanelProps, 'selection'>) {
  const { t } = useTranslation();
  const [asking, setAsking] = useState(false);
  function clear() {
    // If clearing throws, the line that closes the question is not reached. The question stays
    // open under the error message, and the user can confirm again or cancel.
    try {
      clearTranscriptions();
      setAsking(false);
    } catch {
      toast.error(t('modelSettings.failed'));
    }
  }
  // The lock is passed on here too, because a transcription may begin after the question was
  // opened, when the disabled button below no longer helps.
  if (asking)
    return (
      <QuestionInPlace
        className="px-2 py-1"
        question={`${t('transcriptions.clear_title')} (${entries.length})`}
        confirmLabel={t('common.confirm')}
        busy={locked}
        onConfirm={clear}
        onCancel={() => setAsking(false)}
      />
    );
  const quiet = 'text-muted-foreground hover:text-foreground';
  // Export stays available under the lock, since it is only clearing that has to wait.
  return (
    <div className="flex flex-wrap justify-between gap-1">
      <Button variant="ghost" size="sm" className={quiet} onClick={() => void exportTranscripts(entries)}>
        <Download aria-hidden />
        {t('transcriptions.export_title')}
      </Button>
      <Button variant="ghost" size="sm" className={quiet} disabled={locked} onClick={() => setAsking(true)}>
        <Trash2 aria-hidden />
        {t('transcriptions.clear_title')}
      </Button>
    </div>
  );
}
