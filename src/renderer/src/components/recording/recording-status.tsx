import { useTranslation } from '#page/i18n/index.ts';
import type { RecordingHandle } from './use-recording.ts';

/**
 * For whoever can't see how a recording does. While it runs its time can be looked up, but nothing is read out: the
 * microphone would hear it. That it has begun is told by its button, which has the focus.
 */
export function RecordingStatus({ recording }: { recording: RecordingHandle }) {
  const { t } = useTranslation();
  const { isRecording, isCleaning, seconds } = recording;
  return (
    <>
      <output className="sr-only">{isCleaning && t('clone.cleaning')}</output>
      {isRecording && (
        <span role="timer" className="sr-only">
          {t('clone.duration_seconds', { seconds: Math.floor(seconds) })}
        </span>
      )}
    </>
  );
}
