import { WorkPill } from '#page/components/work-pill.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { RecordingTime, useSpeechIsRecorded } from './recording-time.tsx';

export function RecordingPill() {
  const { t } = useTranslation();
  return (
    useSpeechIsRecorded() && (
      <WorkPill to="/transcriptions">
        {t('recording.goes_on')}
        <RecordingTime />
      </WorkPill>
    )
  );
}
