interface Voice {
  kind: string;
  verified_own_voice?: unknown;
}

/** Nobody is phoned in the voice of somebody else: it is one's own, verified, or that of no one. */
export const canCallWith = ({ kind, verified_own_voice }: Voice): boolean =>
  kind === 'design' || (kind === 'clone' && Boolean(verified_own_voice));
