import { useTranslation } from '#page/i18n/index.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';

/** What is lost with the source, as a question. */
export function useLossQuestion(): string {
  const { t } = useTranslation();
  const { recovery, inputType } = useDubFields('recovery', 'inputType');
  if (recovery) return t('dub.remove_interrupted_confirm');
  return t(inputType === 'audio' ? 'dub.remove_audio_confirm' : 'dub.remove_video_confirm');
}
