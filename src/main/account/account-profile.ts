import type { AccountProfile } from '#shared/wire/account.ts';

type Fields = Record<string, unknown>;

const text = (value: unknown): string | null => (typeof value === 'string' && value !== '' ? value : null);
const list = (value: unknown): Fields[] => (Array.isArray(value) ? (value as Fields[]) : []);

/** What the page needs of the cloud's answer. */
export function toProfile(answer: Fields): AccountProfile {
  const organizations = list(answer['organizations']).map((entry) => ({
    id: text(entry['id']) ?? '',
    slug: text(entry['slug']) ?? '',
    displayName: text(entry['display_name']) ?? '',
    role: text(entry['role']) ?? '',
    kind: text(entry['kind']) ?? '',
  }));
  const email = text(answer['email']);
  const personalOrganizationId = text(answer['personal_organization_id']);
  const personal =
    organizations.find(({ id }) => id === personalOrganizationId) ??
    organizations.find(({ kind }) => kind === 'personal');
  return {
    email,
    displayName: text(answer['display_name']) ?? (email === null ? text(personal?.displayName) : null),
    avatarUrl: text(answer['avatar_url']),
    avatarArtifactId: text(answer['avatar_artifact_id']),
    personalOrganizationId,
    organizations,
  };
}
