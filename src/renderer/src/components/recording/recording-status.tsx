import { useTranslation } from '#page/i18n/index.ts';
import type { RecordingHandle } from './use-recording.ts';

/** Tells whoever can't see it that a recording begins, runs and ends. */
export function RecordingStatus({ recording }: { recording: RecordingHandle }) {
  const { t } = useTranslation();
  const { isStarting, isRecording, isCleaning } = recording;
  return (
    <output className="sr-only">
      {isStarting && t('clone.starting_recording')}
      {isRecording && t('recording.recording')}
      {isCleaning && t('clone.cleaning')}
    </output>
  );
}
