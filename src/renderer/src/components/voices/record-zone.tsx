import { Mic, Sparkles, Square } from 'lucide-react';
import { InputLevel } from '#page/components/recording/input-level.tsx';
import { RecordingInputs } from '#page/components/recording/recording-inputs.tsx';
import { useRecording } from '#page/components/recording/use-recording.ts';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';

/** Where a clip is recorded by microphone. */
export function RecordZone({ onFile }: { onFile: (file: File) => void }) {
  const { t } = useTranslation();
  const recording = useRecording(onFile);
  const { isStarting, isRecording, isCleaning, seconds, level, start, stop } = recording;
  return (
    <div className="grid min-h-52 w-full content-center justify-items-center gap-1.5 rounded-lg border p-4 text-center">
      {isStarting || isCleaning ? (
        <output className="grid justify-items-center gap-3">
          <span className="grid size-12 place-items-center rounded-full bg-secondary">
            {isStarting ? <Spinner /> : <Sparkles aria-hidden className="size-5 animate-pulse" />}
          </span>
          <span className="font-medium">{t(isStarting ? 'clone.starting_recording' : 'clone.cleaning')}</span>
        </output>
      ) : (
        <button
          type="button"
          aria-label={isRecording ? t('clone.stop_recording') : undefined}
          className="group grid cursor-default justify-items-center gap-3 rounded-md outline-none"
          onClick={isRecording ? stop : start}
        >
          <span
            className={cn(
              'grid size-12 place-items-center rounded-full bg-primary text-primary-foreground shadow-sm transition-[filter] group-hover:brightness-90 group-focus-visible:outline-2 group-focus-visible:outline-offset-2 group-focus-visible:outline-ring',
              isRecording && 'ring-4 ring-primary/25',
            )}
          >
            {isRecording ? <Square aria-hidden className="solid size-4" /> : <Mic aria-hidden className="size-5" />}
          </span>
          <span className="font-medium tabular-nums">
            {isRecording ? t('clone.duration_seconds', { seconds: seconds.toFixed(1) }) : t('clone.record')}
          </span>
        </button>
      )}
      {isRecording ? (
        <InputLevel level={level} height="h-7" className="w-full max-w-56" />
      ) : (
        <RecordingInputs compact recording={recording} />
      )}
    </div>
  );
}
