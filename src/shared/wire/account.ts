/** The optional cloud account. */

export interface AccountProfile {
  email: string | null;
  displayName: string | null;
  /** In the page always a `data:` address. */
  avatarUrl: string | null;
  avatarArtifactId: string | null;
  personalOrganizationId: string | null;
  organizations: { id: string; slug: string; displayName: string; role: string; kind: string }[];
}

export interface AccountState {
  available: boolean;
  accountEnabled: boolean;
  syncEnabled: boolean;
  prompted: boolean;
  /** The sign-in survives a restart. */
  remembered: boolean;
  signedIn: boolean;
  signingIn: boolean;
  notice: 'sign_in_failed' | 'offline' | 'signed_out_expired' | null;
  accountId: string | null;
  profile: AccountProfile | null;
  profileError: string | null;
  links: { profile: string; deletion: string } | null;
}
