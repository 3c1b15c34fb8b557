/*
 * Lists the recordings that are still held: the file of the last job, if it belongs to what shows,
 * and those that wait for their words. HeldRecordings merges the two sources without doubles and
 * works out for each recording what may be done with it. HeldRecording then draws one of them with
 * its player and tools, deciding nothing about the job itself. The first stands open, the others
 * behind a disclosure. Retrying goes to transcribe, deleting to dropRecording.
 */
import { AudioLines, Download, Trash2 } from 'lucide-react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { SynthesisDock } from '#page/components/workspace/synthesis-dock.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { saveLocalFile } from '#page/lib/files/save.ts';
import { tellSaveFailure } from '#page/lib/files/tell-saved.ts';
import type { TranscriptionEntry } from '#page/lib/dictation/transcription-history.ts';
import { formatMoment } from '#page/lib/format/relative-time.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { useMomentary } from '#page/lib/hooks/use-momentary.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import { waitingSpeech } from '#page/lib/recording/waiting-sounds.ts';
import { dropRecording, useTranscriptionJob } from '#page/lib/transcripts/transcription-job.ts';
import { transcribe } from './transcribe.ts';
import type { WaysIn } from './use-ways-in.ts';

interface HeldRecordingsProps {
  /** What became of the last job shows, with what can be done about it. */
  failed: boolean;
  /**
   * Gives whether a job can begin now and how ready the chosen model is.
   */
  ways: WaysIn;
  /** The transcript that shows. */
  shown: TranscriptionEntry | undefined;
}

/**
 * The recording of the last job, to compare with its words: beside another transcript it would pass for that one's.
 * Those without words are not lost: they can still get them. So can a draft, once there is a model that understands more.
 */
export function HeldRecordings({ failed, ways, shown }: HeldRecordingsProps) {
  const { t } = useTranslation();
  const { file, running, heard, savedId } = useTranscriptionJob();
  // Files are compared by identity below, so a waiting recording counts as the last one only if it
  // is the very same object.
  const waiting = waitingSpeech.useAll();
  const { canUpload, readiness } = ways;
  // Also where its own words were deleted, or a search hides them.
  const besideOthers = (savedId ?? undefined) !== shown?.id;
  // Cancelled: nothing else on the page speaks of it any more.
  const isLeft = !heard && !running && !failed;
  // Leaving out a file that already waits avoids a double: with file A and waiting A and B, the
  // list is A, B. Having no saved entry and no shown transcript counts as a match; a saved entry 7
  // beside a shown 9 does not, and then the file is hidden unless it was left without words.
  const showsLast = file && (!besideOthers || isLeft) && !waiting.includes(file);
  // A second try pays only if the shown words are this file's own rough draft and the model ready
  // now is not a rough one. It matters for the last recording alone, since the others wait and can
  // be retried anyway.
  const isImprovable = !besideOthers && shown?.rough === true && readiness.ready && !readiness.rough;
  const recordings = showsLast ? [file, ...waiting] : waiting;
  if (recordings.length === 0) return null;
  // Of three recordings the first gets a waveform and stays in view, and the other two go behind a
  // disclosure that counts 2.
  const [newest, ...others] = recordings.map((recording, at) => {
    const isLast = recording === file;
    // While its job runs a recording loses retry, download and delete, so it cannot be dropped
    // from here in the middle of the work.
    const isBusy = isLast && running;
    const waits = waiting.includes(recording);
    return (
      <HeldRecording
        key={`${recording.name} ${recording.lastModified}`}
        recording={recording}
        waits={waits && !isBusy}
        retryable={(waits || !heard || isImprovable) && !isBusy && !(isLast && failed)}
        playable={waits || !besideOthers}
        canTranscribe={canUpload}
        showWaveform={at === 0}
      />
    );
  });
  // With a single recording the disclosure is left out altogether.
  return (
    <SynthesisDock>
      {newest}
      {others.length > 0 && (
        <Disclosure label={t('transcriptions.more_recordings', { count: others.length })} className="grid gap-3 pt-2">
          {others}
        </Disclosure>
      )}
    </SynthesisDock>
  );
}

interface HeldRecordingProps {
  recording: File;
  /** It exists nowhere else. */
  waits: boolean;
  /**
   * False while its own job runs and, for the last recording, while the failure is shown, which
   * offers the retry itself.
   */
  retryable: boolean;
  /**
   * False for a last recording without words beside another transcript: it can be retried but not
   * played there, unless it also waits.
   */
  playable: boolean;
  /**
   * Only disables the retry button; whether there is one is up to retryable.
   */
  canTranscribe: boolean;
  showWaveform: boolean;
}

function HeldRecording({ recording, waits, retryable, playable, canTranscribe, showWaveform }: HeldRecordingProps) {
  const { t, i18n } = useTranslation();
  const { name, lastModified } = recording;
  // Only waiting recordings carry a time, taken from when the file was last modified.
  const moment = waits ? formatMoment(lastModified, i18n.language) : '';
  const address = useObjectUrl(recording);
  // The question needs waits as well, so an open one disappears once a job starts on this
  // recording.
  const [asking, ask] = useMomentary(false);
  // This key changes when the question opens or closes and when the retry button comes or goes, as
  // the control in focus may vanish with them.
  const tools = useFocusOnSuccessor(`${asking} ${retryable}`);
  const saving = useOneAction();
  // A failed save is caught inside the action and goes to tellSaveFailure, so the click handler
  // can ignore the promise.
  const save = () => saving.run(() => saveLocalFile(recording, name).catch(tellSaveFailure));
  return (
    <section aria-label={`${name} ${moment}`.trim()} className="grid grid-cols-[minmax(0,1fr)] gap-2" {...tools}>
      <div className="flex min-h-7 items-center gap-1">
        <SectionLabel className="me-auto min-w-0 shrink">
          <AudioLines aria-hidden />
          <bdi className="truncate">{name}</bdi>
          {moment && <span className="shrink-0 font-normal">{moment}</span>}
        </SectionLabel>
        {retryable && (
          <Button variant="outline" size="sm" disabled={!canTranscribe} onClick={() => transcribe(recording)}>
            {t('referenceAsr.retry')}
          </Button>
        )}
        {waits && (
          <>
            <IconTool
              label={t('clone.download')}
              disabled={saving.busy}
              focusableWhenDisabled
              aria-busy={saving.busy}
              onClick={() => void save()}
            >
              {saving.busy ? <Spinner /> : <Download />}
            </IconTool>
            <IconTool label={t('common.delete')} className="flush-end" onClick={() => ask(true)}>
              <Trash2 />
            </IconTool>
          </>
        )}
      </div>
      {asking && waits && (
        <QuestionInPlace
          question={t('transcriptions.delete_recording')}
          confirmLabel={t('common.delete')}
          onConfirm={() => dropRecording(recording)}
          onCancel={() => ask(false)}
        />
      )}
      {playable && address && (
        <WaveformPlayer src={address} source="transcription-reference" height={36} showWaveform={showWaveform} />
      )}
    </section>
  );
}
