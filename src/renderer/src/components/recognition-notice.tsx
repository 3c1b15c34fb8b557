import { useTranslation } from '#page/i18n/index.ts';
import { useTranscriptionReadiness } from '#page/lib/transcripts/readiness.ts';
import { NotReadyNotice, SetUpLink } from './engine-notice.tsx';

/** For work that a rough draft of the words is no good for: says that there is no model which does better, and leads to them. */
export function RecognitionNotice() {
  const { t } = useTranslation();
  const { ready, rough, damagedModel, settled } = useTranscriptionReadiness('accurate');
  if (!settled || (ready && !rough)) return null;
  return (
    <NotReadyNotice
      title={damagedModel ? t('capture.model_damaged', { model: damagedModel }) : t('transcriptions.missing_model')}
      action={<SetUpLink family="asr" />}
    />
  );
}
