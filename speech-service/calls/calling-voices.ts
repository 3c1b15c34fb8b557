import type { Profile } from '../state/voices.ts';

/** Nobody is phoned in the voice of a person who hasn't proved that it is theirs. */
export const mayCall = ({ kind, verified_own_voice }: Profile) => kind === 'design' || verified_own_voice;
