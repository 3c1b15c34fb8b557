/*
 * Builds voices and takes for tests, so that a caller names only the fields that matter to it.
 * Those in `more` are spread last and win over the defaults, even over the id.
 */
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';

/** A saved voice with a clip, as the backend lists it. */
export const voice = (name: string, more: Partial<VoiceProfile> = {}): VoiceProfile => ({
  id: name,
  name,
  kind: 'clone',
  language: 'Auto',
  ref_text: null,
  instruct: null,
  seed: null,
  vd_states: null,
  design_recipe: null,
  image_url: null,
  audio_url: null,
  ref_audio_path: `${name}.wav`,
  is_locked: false,
  locked_audio_path: null,
  verified_own_voice: false,
  consent_recorded_at: 0,
  consent_basis: null,
  consent_attested_at: null,
  created_at: 1,
  ...more,
});

/**
 * The id serves as the text too, unless `more` brings another.
 */
export const take = (id: string, more: Partial<HistoryTake> = {}): HistoryTake => ({ id, text: id, ...more });
