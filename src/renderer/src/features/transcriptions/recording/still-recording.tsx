import { Mic, Square } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { speechRecording } from '#page/lib/transcripts/speech-recording.ts';
import { RecordingTime, useSpeechIsRecorded } from './recording-time.tsx';

/** For where the page that stops the recording can't be reached. */
export function StillRecording() {
  const { t } = useTranslation();
  if (!useSpeechIsRecorded()) return null;
  return (
    <section className="flex flex-wrap items-center gap-x-4 gap-y-2 rounded-lg border px-4 py-3">
      <p className="flex min-w-0 flex-1 basis-60 items-center gap-2">
        <Mic aria-hidden className="size-4 shrink-0 text-icon-muted" />
        {t('recording.still_listens')}
      </p>
      <Button variant="outline" onClick={() => speechRecording.stop()}>
        <Square aria-hidden className="solid size-3!" />
        {t('clone.stop_recording')}
        <RecordingTime />
      </Button>
    </section>
  );
}
