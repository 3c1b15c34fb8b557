/*
 * Lets a clip be recorded with one button that starts, stops or resumes, with status, level and
 * input choice around it. RecordZone takes the recording handle from useRecording and the seconds
 * that still wait under the same place, and hands both to RecordButton, which derives its icon,
 * text and click action from them. focusRecordZone reaches the button from outside by its
 * data-slot attribute, so the attribute and the selector have to change together. It waits a
 * frame, because the zone may not have been rendered yet when it is called.
 */
import { AudioWaveform, Mic, Sparkles, Square } from 'lucide-react';
import { useId, useRef, type Ref } from 'react';
import { InputLevel } from '#page/components/recording/input-level.tsx';
import { RecordingInputs } from '#page/components/recording/recording-inputs.tsx';
import { RecordingStatus } from '#page/components/recording/recording-status.tsx';
import { useRecording, type RecordingHandle } from '#page/components/recording/use-recording.ts';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { forgetUnfinished, useUnfinishedSeconds, type RecordingPlace } from '#page/lib/recording/kept-sound.ts';
import type { Receiver } from '#page/lib/recording/recording.ts';
import { figure } from '#page/lib/format/figure.ts';

/** For a recording that is put back to where it was made. */
export const focusRecordZone = (): void =>
  void requestAnimationFrame(() => document.querySelector<HTMLElement>('[data-slot=record-button]')?.focus());

interface RecordZoneProps {
  place: RecordingPlace;
  onFile: Receiver;
}

/** Where a clip is recorded by microphone. A recording that waits here comes before another one. */
export function RecordZone({ place, onFile }: RecordZoneProps) {
  const { t } = useTranslation();
  // The same place goes to useRecording, useUnfinishedSeconds and forgetUnfinished. With differing
  // places the button would offer to resume one recording while discard forgets another.
  const recording = useRecording(onFile, true, place);
  // Above 0, the length hint and the input choice give way to the discard button.
  const unfinished = useUnfinishedSeconds(place);
  const button = useRef<HTMLButtonElement>(null);
  const hint = useId();
  // The discard button is rendered only while something waits, so it can vanish with the focus on
  // it. The focus therefore moves to the record button, which is there in every state.
  const discard = () => {
    forgetUnfinished(place);
    button.current?.focus();
  };
  return (
    <div className="grid min-h-52 w-full content-center justify-items-center gap-1.5 rounded-lg border p-4 text-center">
      <RecordButton ref={button} recording={recording} unfinished={unfinished} hint={hint} />
      {unfinished === 0 && !recording.isCleaning && (
        <p id={hint} className="text-xs text-muted-foreground">
          {t('recording.length_hint')}
        </p>
      )}
      <RecordingStatus recording={recording} />
      {recording.isRecording && <InputLevel level={recording.level} height="h-7" className="w-full max-w-56" />}
      {!recording.isRecording && unfinished === 0 && <RecordingInputs compact recording={recording} />}
      {unfinished > 0 && (
        <Button variant="ghost" size="sm" className="text-muted-foreground hover:text-foreground" onClick={discard}>
          {t('recording.discard')}
        </Button>
      )}
    </div>
  );
}

interface RecordButtonProps {
  ref: Ref<HTMLButtonElement>;
  recording: RecordingHandle;
  /** In seconds, of the recording that waits. */
  unfinished: number;
  /** The id of what else is to be known before. */
  hint: string;
}

/** One button from the start to the end, so that the focus stays on it. */
function RecordButton({ ref, recording, unfinished, hint }: RecordButtonProps) {
  const { t } = useTranslation();
  const { isStarting, isRecording, isCleaning, seconds, start, stop } = recording;
  const working = isStarting || isCleaning;
  // While idle, 0 waiting seconds show the microphone and the text for a new recording; 12 show
  // the waveform, the text for resuming and the 12 seconds beneath.
  const isIdle = !working && !isRecording;
  // While working, the button is marked with aria-disabled and loses its click handler. The
  // disabled attribute would take the focus away from it. Outside of that a click stops a running
  // recording and otherwise calls start, for a new recording and a waiting one alike.
  return (
    <button
      ref={ref}
      type="button"
      data-slot="record-button"
      aria-label={isRecording ? t('clone.stop_recording') : undefined}
      aria-describedby={hint}
      aria-disabled={working}
      className="group grid cursor-default justify-items-center gap-3 rounded-md outline-none"
      onClick={working ? undefined : isRecording ? stop : start}
    >
      <span
        className={cn(
          'grid size-12 place-items-center rounded-full transition-[filter] group-focus-visible:outline-2 group-focus-visible:outline-offset-2 group-focus-visible:outline-ring',
          working ? 'bg-secondary' : 'bg-primary text-primary-foreground shadow-sm group-hover:brightness-90',
          isRecording && 'ring-4 ring-primary/25',
        )}
      >
        {isStarting && <Spinner />}
        {isCleaning && <Sparkles aria-hidden className="size-5 animate-pulse" />}
        {isRecording && <Square aria-hidden className="solid size-4" />}
        {isIdle &&
          (unfinished > 0 ? <AudioWaveform aria-hidden className="size-5" /> : <Mic aria-hidden className="size-5" />)}
      </span>
      <span className="font-medium tabular-nums">
        {isRecording && t('clone.duration_seconds', { seconds: figure(seconds, 1) })}
        {isStarting && t('clone.starting_recording')}
        {isCleaning && t('clone.cleaning')}
        {isIdle && t(unfinished > 0 ? 'recording.resume' : 'clone.record')}
      </span>
      {unfinished > 0 && (
        <span className="-mt-2 text-xs text-muted-foreground tabular-nums">
          {t('clone.duration_seconds', { seconds: unfinished })}
        </span>
      )}
    </button>
  );
}
