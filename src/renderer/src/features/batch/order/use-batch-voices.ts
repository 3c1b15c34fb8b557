import { PRESETS } from '#shared/utils/voice-attributes.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';

/** Who can speak in a film: at first its own speakers, then the saved voices, and the ready-made designs. */
export function useBatchVoices() {
  const { t } = useTranslation();
  const { data: profiles = [] } = useProfiles();
  return {
    saved: [
      { id: '', name: t('batch.default_option') },
      ...profiles.map(({ id, name, image_url }) => ({ id, name, imageUrl: image_url })),
    ],
    presets: PRESETS.map(({ id }) => ({ id: `preset:${id}`, name: t(`clone.preset_${id}`) })),
  };
}
