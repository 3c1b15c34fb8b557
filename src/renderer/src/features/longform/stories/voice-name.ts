import { useTranslation } from '#page/i18n/index.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

/** What a story's chips call a voice: no voice is the story's own, and a deleted one is not available. */
export function useVoiceName(profiles: readonly VoiceProfile[]): (profileId: string | null | undefined) => string {
  const { t } = useTranslation();
  return (profileId) =>
    profileId
      ? (profiles.find(({ id }) => id === profileId)?.name ?? t('modelSettings.unavailable'))
      : t('stories.defaultVoice');
}
