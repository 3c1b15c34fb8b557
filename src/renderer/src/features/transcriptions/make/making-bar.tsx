/*
 * Lays out everything that begins or accompanies a transcription: the mode, the buttons for file,
 * recording and dictation, the choice of microphone and the notices below them. MakingBar owns no
 * job; it passes the handles it is given to its parts and blocks those that would clash with work
 * under way. RecordButton turns the recording handle into a start or stop button. Work appears
 * beside the buttons while a job is busy, asks the backend for its progress and offers to cancel.
 */
import { useQuery } from '@tanstack/react-query';
import { Mic, Square } from 'lucide-react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { InputLevel } from '#page/components/recording/input-level.tsx';
import { RecordingInputs } from '#page/components/recording/recording-inputs.tsx';
import { RecordingStatus } from '#page/components/recording/recording-status.tsx';
import type { RecordingHandle } from '#page/components/recording/use-recording.ts';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { onFirstClick } from '#page/lib/on-first-click.ts';
import {
  cancelTranscription,
  type TranscriptionMode,
  useTranscriptionJob,
} from '#page/lib/transcripts/transcription-job.ts';
import * as transcribeRoutes from '#shared/wire/routes/transcribe.ts';
import { DictationButtons } from './dictation-buttons.tsx';
import { DictationStatus } from './dictation-status.tsx';
import { FileButton } from './file-button.tsx';
import { ModeBar } from './mode-bar.tsx';
import { ModelPrompt } from './model-prompt.tsx';
import type { Dictation } from './use-dictation.ts';
import type { WaysIn } from './use-ways-in.ts';

interface MakingBarProps {
  mode: TranscriptionMode;
  ways: WaysIn;
  recording: RecordingHandle;
  dictation: Dictation;
}

/** How something is written down, the ways to begin, and what the microphone hears. */
export function MakingBar({ mode, ways, recording, dictation }: MakingBarProps) {
  const { t } = useTranslation();
  // The mode is locked both during a job and during a capture, whereas the input device is locked
  // by a job or a busy dictation, not by a plain recording.
  const { busy, capturing, canUpload, readiness } = ways;
  // The ref marks the dictation buttons alone, while the remaining props go on their wrapper and
  // on that of the status below. Both wrappers use 'contents', so they add no box to the layout.
  const { ref: buttons, ...held } = useFocusOnSuccessor(dictation.stage);
  return (
    <>
      <ModeBar mode={mode} disabled={busy || capturing} />
      <Disclosure
        label={t('recording.input_device')}
        className="pt-3"
        row={(line) => (
          <div className="flex flex-wrap items-center gap-2">
            <FileButton variant={capturing ? 'outline' : 'default'} disabled={!canUpload} />
            <RecordButton ways={ways} recording={recording} />
            <div ref={buttons} className="contents" {...held}>
              <DictationButtons ways={ways} dictation={dictation} />
            </div>
            {busy && <Work />}
            <span className="ms-auto *:flush-end *:max-w-none">{line}</span>
          </div>
        )}
      >
        <RecordingInputs recording={recording} disabled={busy || dictation.busy} />
      </Disclosure>
      <ModelPrompt mode={mode} readiness={readiness} />
      <RecordingStatus recording={recording} />
      {recording.isRecording && <InputLevel level={recording.level} />}
      {/* What its buttons begin goes on with those above. */}
      <div className="contents" {...held}>
        <DictationStatus dictation={dictation} />
      </div>
    </>
  );
}

function RecordButton({ ways, recording }: Pick<MakingBarProps, 'ways' | 'recording'>) {
  const { t } = useTranslation();
  const { isStarting, isRecording, isCleaning, seconds, start, stop } = recording;
  // Comes before any look at canUpload, so a running recording can be stopped even when no new one
  // may begin. The seconds are rounded down: 12.9 shows as 12.
  if (isRecording)
    return (
      <Button onClick={onFirstClick(stop)}>
        <Square aria-hidden className="solid size-3!" />
        {t('clone.stop_recording')}
        <span aria-hidden className="tabular-nums">
          {t('clone.duration_seconds', { seconds: Math.floor(seconds) })}
        </span>
      </Button>
    );
  // Starting and cleaning both show the spinner, but only cleaning changes the label. The button
  // stays focusable when disabled, so keyboard focus is not lost in between.
  const working = isStarting || isCleaning;
  return (
    <Button variant="outline" disabled={!ways.canUpload} focusableWhenDisabled aria-busy={working} onClick={start}>
      {working ? <Spinner /> : <Mic aria-hidden />}
      <span className={ways.busy ? '@max-[40rem]:sr-only' : undefined}>
        {t(isCleaning ? 'clone.cleaning' : 'clone.record')}
      </span>
    </Button>
  );
}

/**
 * Milliseconds between two questions about the progress.
 */
const ASK_MS = 1000;

/**
 * Mounted only while a job is busy, so the polling ends with it.
 */
function Work() {
  const { t, i18n } = useTranslation();
  // Part of the query key, so that a job under another name does not start with the percentage of
  // this one.
  const { name } = useTranscriptionJob();
  const { data } = useQuery({
    queryKey: queryKeys.transcriptionProgress(name),
    // Handing on the signal lets the request be aborted when the query is cancelled, for instance
    // as this component goes away. A failed request is not retried at once, since the next
    // interval asks again.
    queryFn: ({ signal }) => apiJson(transcribeRoutes.progress, { path: { name }, signal }),
    refetchInterval: ASK_MS,
    retry: false,
  });
  // The percent style multiplies by 100, so 42 has to become 0.42 to read as 42%. Without an
  // answer the share is 0 and no number shows.
  const share = (data?.percent ?? 0) / 100;
  return (
    <>
      <span className="flex items-center gap-2 ps-2 text-muted-foreground">
        <Spinner />
        <output>{t('referenceAsr.busy')}</output>
        {share > 0 && (
          <span className="tabular-nums">
            {new Intl.NumberFormat(i18n.language, { style: 'percent' }).format(share)}
          </span>
        )}
      </span>
      <Button variant="ghost" onClick={cancelTranscription}>
        {t('common.cancel')}
      </Button>
    </>
  );
}
