/*
 * Lets a source be dropped, chosen, recorded or taken up again from the waiting recordings, and
 * plays the present one. The file belongs to the parent: what is dropped, chosen or resumed goes
 * to `onSource`, while a finished recording reaches the parent through the recording's own
 * callback and not through this section. While `capturing` is true the other ways are closed,
 * since the recording will replace the source anyway.
 */
import { formatLength } from '#page/lib/format/seconds.ts';
import { AudioLines, AudioWaveform, FileAudio, FileVideo, Mic, Square, X } from 'lucide-react';
import { useRef } from 'react';
import { VideoPlayer } from '#page/components/media/video-player.tsx';
import { videoSource } from '#page/components/media/source.ts';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { InputLevel } from '#page/components/recording/input-level.tsx';
import { RecordingStatus } from '#page/components/recording/recording-status.tsx';
import type { RecordingHandle } from '#page/components/recording/use-recording.ts';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { SetAside } from '#page/components/voices/set-aside.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { formatMoment } from '#page/lib/format/relative-time.ts';
import { useFileDrop } from '#page/lib/hooks/use-file-drop.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import { waitingSources } from './conversion-state.ts';
import { isVideoFile, SOURCE_ACCEPT } from './sources.ts';

interface SourceSectionProps {
  file: File | null;
  recording: RecordingHandle;
  /** The microphone is in use, and what it hears becomes the next source. */
  capturing: boolean;
  /**
   * `null` removes the source without choosing another.
   */
  onSource: (file: File | null) => void;
  onRecord: () => void;
}

/** What is to be said in another voice: dropped, chosen or recorded. */
export function SourceSection({ file, recording, capturing, onSource, onRecord }: SourceSectionProps) {
  const { t, i18n } = useTranslation();
  // The present source is left out by identity, so it isn't offered twice. With A and B waiting
  // and A chosen, only B is listed; once another file is chosen, A is listed again.
  const waiting = waitingSources.useAll().filter((recorded) => recorded !== file);
  // The string changes with the file's name and the number of recordings listed, which is when a
  // button just pressed can vanish from this group. Resuming `a.wav` out of two with no file
  // chosen turns "undefined 2" into "a.wav 1".
  const controls = useFocusOnSuccessor(`${file?.name} ${waiting.length}`);
  const chooser = useRef<HTMLInputElement>(null);
  // Shared by the file dialog and the drop. A drop needs no click, so the `disabled` of the button
  // isn't relied on and the check is made here for both.
  const take = (taken: File) => {
    if (!capturing) onSource(taken);
  };
  const { over, dropProps } = useFileDrop(take);
  // Without a file `isVideoFile` gives false, so the empty drop field shows the sound icon.
  const Icon = isVideoFile(file) ? FileVideo : FileAudio;
  return (
    <section aria-label={t('convert.source_kicker')} className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <SectionLabel>
        <AudioLines aria-hidden />
        {t('convert.source_kicker')}
      </SectionLabel>
      <FileChooser ref={chooser} accept={SOURCE_ACCEPT} label={t('convert.drop_audio')} onFile={take} />
      <button
        type="button"
        disabled={capturing}
        className={cn(
          'flex w-full cursor-default items-center gap-3 rounded-lg border border-dashed border-input px-4 text-start transition-colors hover:bg-muted disabled:opacity-50 [&>svg]:text-icon-muted',
          file ? 'min-h-12' : 'min-h-24 justify-center text-muted-foreground',
          over && 'border-ring bg-muted',
        )}
        onClick={() => chooser.current?.click()}
        {...dropProps}
      >
        <Icon aria-hidden />
        <span dir="auto" className={cn('min-w-0', file && 'truncate font-medium')}>
          {file ? file.name : t('convert.drop_audio')}
        </span>
      </button>
      {file && <SourcePreview file={file} />}
      <div className="grid grid-cols-[minmax(0,1fr)] gap-3" {...controls}>
        <div className="flex flex-wrap items-center gap-2 *:first:flush-start">
          <RecordButton recording={recording} onRecord={onRecord} />
          {file && (
            <Button
              variant="ghost"
              size="sm"
              className="text-muted-foreground hover:text-foreground"
              disabled={capturing}
              onClick={() => onSource(null)}
            >
              <X aria-hidden />
              {t('tools.remove_recording')}
            </Button>
          )}
        </div>
        {waiting.map((recorded) => (
          <SetAside
            key={`${recorded.name} ${recorded.lastModified}`}
            icon={<AudioWaveform aria-hidden />}
            label={t('recording.resume')}
            name={recorded.name}
            detail={formatMoment(recorded.lastModified, i18n.language)}
            removeLabel={t('recording.discard')}
            question={t('recording.discard_confirm')}
            disabled={capturing}
            onResume={() => onSource(recorded)}
            onRemove={() => waitingSources.letGo(recorded)}
          />
        ))}
      </div>
      <RecordingStatus recording={recording} />
      {recording.isRecording && <InputLevel level={recording.level} />}
    </section>
  );
}

function SourcePreview({ file }: { file: File }) {
  const { t } = useTranslation();
  // The preview plays from a local object URL, so nothing has to be sent to the backend for it.
  const address = useObjectUrl(file);
  // The players need an address, so nothing is drawn on a render that has none.
  if (!address) return null;
  // Decided by the ending of the name, whatever its case: `talk.MP4` gets the video player.
  // `talk.webm` gets the waveform, since that ending is listed among the sounds.
  if (!isVideoFile(file)) return <WaveformPlayer src={address} source="convert-source" height={36} />;
  return (
    <div role="group" aria-label={t('convert.source_kicker')} className="max-w-80">
      <VideoPlayer src={videoSource(address, file.name)} source="convert-source" load="eager" controls="compact" />
    </div>
  );
}

/**
 * One button both starts and stops, so it stays in place while its icon, words and action change
 * with the state of the recording.
 */
function RecordButton({ recording, onRecord }: Pick<SourceSectionProps, 'recording' | 'onRecord'>) {
  const { t } = useTranslation();
  const { isStarting, isRecording, isCleaning, seconds, stop } = recording;
  // While starting or cleaning there is nothing to stop and nothing new to start. The button is
  // disabled then but can still hold the focus, so someone using the keyboard doesn't lose their
  // place between the two presses.
  const working = isStarting || isCleaning;
  // While starting, the words are still those for recording, and only the spinner shows that
  // something is under way. The time is rounded down, so 4.9 seconds counts as 4, and it is hidden
  // from screen readers so that the button's name doesn't change every second.
  return (
    <Button
      variant={isRecording ? 'secondary' : 'ghost'}
      size="sm"
      className={cn(!isRecording && 'text-muted-foreground hover:text-foreground')}
      disabled={working}
      focusableWhenDisabled
      aria-busy={working}
      onClick={isRecording ? stop : onRecord}
    >
      {working ? <Spinner /> : isRecording ? <Square aria-hidden className="solid size-3!" /> : <Mic aria-hidden />}
      {t(isRecording ? 'clone.stop_recording' : isCleaning ? 'clone.cleaning' : 'clone.record')}
      {isRecording && (
        <span aria-hidden className="tabular-nums">
          {formatLength(Math.floor(seconds), { decimals: 0, tight: true })}
        </span>
      )}
    </Button>
  );
}
