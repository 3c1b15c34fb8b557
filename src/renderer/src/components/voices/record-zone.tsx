import { Mic, Sparkles, Square } from 'lucide-react';
import { InputLevel } from '#page/components/recording/input-level.tsx';
import { RecordingInputs } from '#page/components/recording/recording-inputs.tsx';
import { RecordingStatus } from '#page/components/recording/recording-status.tsx';
import { useRecording, type RecordingHandle } from '#page/components/recording/use-recording.ts';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { RecordingPlace } from '#page/lib/recording/kept-sound.ts';

interface RecordZoneProps {
  place: RecordingPlace;
  onFile: (file: File) => void;
}

/** Where a clip is recorded by microphone. */
export function RecordZone({ place, onFile }: RecordZoneProps) {
  const recording = useRecording(onFile, true, place);
  return (
    <div className="grid min-h-52 w-full content-center justify-items-center gap-1.5 rounded-lg border p-4 text-center">
      <RecordButton recording={recording} />
      <RecordingStatus recording={recording} />
      {recording.isRecording ? (
        <InputLevel level={recording.level} height="h-7" className="w-full max-w-56" />
      ) : (
        <RecordingInputs compact recording={recording} />
      )}
    </div>
  );
}

/** One button from the start to the end, so that the focus stays on it. */
function RecordButton({ recording }: { recording: RecordingHandle }) {
  const { t } = useTranslation();
  const { isStarting, isRecording, isCleaning, seconds, start, stop } = recording;
  const working = isStarting || isCleaning;
  return (
    <button
      type="button"
      aria-label={isRecording ? t('clone.stop_recording') : undefined}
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
        {!working && !isRecording && <Mic aria-hidden className="size-5" />}
      </span>
      <span className="font-medium tabular-nums">
        {isRecording && t('clone.duration_seconds', { seconds: seconds.toFixed(1) })}
        {isStarting && t('clone.starting_recording')}
        {isCleaning && t('clone.cleaning')}
        {!working && !isRecording && t('clone.record')}
      </span>
    </button>
  );
}
