/*
 * Validates the cloud's account answer and renames its fields for the page. An answer that doesn't
 * fit the schema makes v.parse throw, which rejects the caller's request.
 */
import * as v from 'valibot';
import { soundEntries, usually, wholeOrNull } from '#shared/utils/stored.ts';
import type { AccountProfile } from '#shared/wire/account.ts';

const text = wholeOrNull(v.pipe(v.string(), v.nonEmpty()));
const word = usually(v.string(), '');
const answered = v.object({
  email: text,
  display_name: text,
  avatar_url: text,
  avatar_artifact_id: text,
  personal_organization_id: text,
  organizations: soundEntries(v.object({ id: word, slug: word, display_name: word, role: word, kind: word })),
});

/** What the page needs of the cloud's answer. */
export function toProfile(answer: Record<string, unknown>): AccountProfile {
  const account = v.parse(answered, answer);
  const { email, personal_organization_id: personalOrganizationId } = account;
  const organizations = account.organizations.map(({ display_name: displayName, ...others }) => ({
    ...others,
    displayName,
  }));
  // The organization named by the account wins; only if no id matches does the first one of kind
  // "personal" count.
  const personal =
    organizations.find(({ id }) => id === personalOrganizationId) ??
    organizations.find(({ kind }) => kind === 'personal');
  // The personal organization's name stands in for a missing display name only when there is no
  // email either, and an empty one becomes null.
  return {
    email,
    displayName: account.display_name ?? ((email === null && personal?.displayName) || null),
    avatarUrl: account.avatar_url,
    avatarArtifactId: account.avatar_artifact_id,
    personalOrganizationId,
    organizations,
  };
}
