import { joinFacts } from '#page/i18n/joined.ts';
import type { Translate } from '#page/i18n/index.ts';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import { PRESETS } from '#shared/utils/voice-attributes.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

/** A voice that somebody can be cast with. */
export interface VoiceChoice {
  /** As lines keep it: a saved voice's id, "auto:…", "preset:…", or "" for the dub's own. */
  value: string;
  label: string;
  kind: 'default' | 'auto' | 'profile' | 'preset';
  profile?: VoiceProfile;
}

/** Stands for the dub's own voice where an empty text would mean nothing. */
export const DEFAULT_VOICE = '__default__';

/** What anybody can be cast with. */
export const voicesForAll = (t: Translate, profiles: readonly VoiceProfile[]): VoiceChoice[] => [
  { value: '', label: t('dub.default'), kind: 'default' },
  ...profiles.map((profile) => ({ value: profile.id, label: profile.name, kind: 'profile' as const, profile })),
  ...PRESETS.map(({ id }) => ({ value: `preset:${id}`, label: t(`clone.preset_${id}`), kind: 'preset' as const })),
];

/** A copy of the speaker's voice in the film, for nobody else. */
export const ownVoice = (t: Translate, speaker: string): VoiceChoice => ({
  value: autoProfileId(speaker),
  label: joinFacts([t('dub.auto'), speaker]),
  kind: 'auto',
});
