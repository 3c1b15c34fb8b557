import { useEffect } from 'react';
import { useRecordingHandle } from '#page/components/recording/use-recording.ts';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { useScrollBox } from '#page/lib/layout/use-scroll-box.ts';
import { openSpeechRecording, speechRecording } from '#page/lib/transcripts/speech-recording.ts';
import { setTranscriptionsViewing, useTranscriptionJob } from '#page/lib/transcripts/transcription-job.ts';
import { useTranscriptions } from '#page/lib/transcripts/use-transcriptions.ts';
import { modeStore } from './choices.ts';
import { HistoryPanel } from './history/history-panel.tsx';
import { useSelectedTranscript } from './history/use-selected-transcript.ts';
import { FailurePanels } from './make/failure-panels.tsx';
import { HeldRecordings } from './make/held-recordings.tsx';
import { MakingBar } from './make/making-bar.tsx';
import { transcribeRecorded } from './make/transcribe.ts';
import { useDictation } from './make/use-dictation.ts';
import { useWaysIn } from './make/use-ways-in.ts';
import { NothingFound, NoTranscripts } from './transcript/no-transcript.tsx';
import { TranscriptView } from './transcript/transcript-view.tsx';

/** Speech becomes text: recordings and files, with everything that was written down before. */
export function TranscriptionsPage() {
  const { t } = useTranslation();
  const entries = useTranscriptions();
  const selection = useSelectedTranscript(entries);
  const recording = useRecordingHandle(speechRecording, transcribeRecorded);
  const dictation = useDictation(recording.selectedInputId, selection.show);
  const ways = useWaysIn(recording, dictation);
  const mode = modeStore.use();
  const { error: failure } = useTranscriptionJob();
  const [scrollBox, setScrollBox] = useScrollBox();
  useEffect(openSpeechRecording, []);
  useEffect(() => {
    setTranscriptionsViewing(true);
    return () => setTranscriptionsViewing(false);
  }, []);

  const controls = useFocusOnSuccessor(`${ways.busy} ${failure !== null}`);

  const { selected } = selection;
  const transcript = useFocusOnSuccessor(selected?.id);
  return (
    <div className="flex page-part flex-1 @max-[40rem]/workspace:flex-col">
      <HistoryPanel entries={entries} selection={selection} locked={ways.busy || ways.capturing} />
      <div className="flex page-part min-w-0 flex-1 flex-col">
        <WorkspaceHeader>
          <h1>{t('nav.transcribe')}</h1>
        </WorkspaceHeader>
        <PageColumn ref={setScrollBox}>
          <div className="grid grid-cols-[minmax(0,1fr)] gap-3 pt-5 pb-6" {...controls}>
            <MakingBar mode={mode} ways={ways} recording={recording} dictation={dictation} />
            <FailurePanels busy={ways.busy || ways.capturing} failure={failure} />
          </div>
          <div className="contents" {...transcript}>
            {/* Its words show above. */}
            {selected && selected.id !== dictation.shownId && (
              <TranscriptView
                key={selected.id}
                entry={selected}
                isNew={selected.id === selection.arrived}
                scrollBox={scrollBox}
              />
            )}
          </div>
          {!selected && entries.length > 0 && <NothingFound />}
          {entries.length === 0 && <NoTranscripts />}
        </PageColumn>
        <HeldRecordings failed={failure !== null} ways={ways} shown={selected} />
      </div>
    </div>
  );
}
