import { createHash, randomBytes } from 'node:crypto';

/** Secrets of one sign-in attempt: whoever brings an answer has to know the state, and only we know the verifier. */
export interface Pkce {
  state: string;
  verifier: string;
  challenge: string;
}

export function createPkce(): Pkce {
  const verifier = randomBytes(64).toString('base64url');
  return {
    state: randomBytes(32).toString('base64url'),
    verifier,
    challenge: createHash('sha256').update(verifier).digest('base64url'),
  };
}
