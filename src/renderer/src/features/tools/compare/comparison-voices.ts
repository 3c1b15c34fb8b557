/*
 * Brings saved profiles and ready-made descriptions into one shape, saved ones first, so that
 * lists and runs can treat them alike.
 */
import type { Translate } from '#page/i18n/index.ts';
import { PRESETS } from '#shared/utils/voice-attributes.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

/** A saved voice, or one of the ready-made descriptions. */
export interface ComparisonVoice {
  id: string;
  name: string;
  imageUrl?: string | null;
  /** Missing for a description. */
  profileId?: string;
  instruct: string;
  language: string;
  seed?: number;
}

export function comparisonVoices(profiles: readonly VoiceProfile[], t: Translate): ComparisonVoice[] {
  // A seed of 0 is kept, while null leaves the field out.
  const saved = profiles.map(({ id, name, image_url, instruct, language, seed }) => ({
    id,
    name,
    imageUrl: image_url,
    profileId: id,
    instruct: instruct ?? '',
    language: language || 'Auto',
    ...(typeof seed === 'number' && { seed }),
  }));
  // The prefix sets these ids apart from those of profiles. Attributes left at Auto are dropped:
  // low, Auto, calm would become "low, calm".
  const presets = PRESETS.map(({ id, attrs }) => ({
    id: `preset:${id}`,
    name: `${t(`clone.preset_${id}`)} ${t('compare.preset_suffix')}`,
    instruct: Object.values(attrs)
      .filter((value) => value !== 'Auto')
      .join(', '),
    language: 'Auto',
  }));
  return [...saved, ...presets];
}
