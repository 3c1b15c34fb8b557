import type { VoiceProfile } from '../voices/profile-requests.ts';

/** Nobody is phoned in the voice of somebody else: it is one's own, verified, or that of no one. */
export const canCallWith = ({ kind, verified_own_voice }: VoiceProfile): boolean =>
  kind === 'design' || (kind === 'clone' && Boolean(verified_own_voice));

export const callVoices = (profiles: readonly VoiceProfile[] = []): VoiceProfile[] => profiles.filter(canCallWith);
