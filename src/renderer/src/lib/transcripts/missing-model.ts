import { useTranslation } from '#page/i18n/index.ts';
import { useTranscriptionReadiness } from './readiness.ts';

/** Why no more than a rough draft of a recording's words can be had, for work that this is no good for. */
export function useMissingModel(enabled = true): string | undefined {
  const { t } = useTranslation();
  const { ready, rough, damagedModel, answered } = useTranscriptionReadiness('accurate', enabled);
  if (!enabled || !answered || (ready && !rough)) return undefined;
  return damagedModel ? t('capture.model_damaged', { model: damagedModel }) : t('transcriptions.missing_model');
}
