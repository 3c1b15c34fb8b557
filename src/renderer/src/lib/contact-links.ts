import { outsideAddresses } from '#shared/config/outside-addresses.ts';

/** The ways to the makers and to other people who use the application; null where there is none. */
export function contactLinks() {
  const { repository, community, email, socialProfile, website } = outsideAddresses;
  const below = (path: string) => repository && `${repository.home}${path}`;
  return {
    issues: below('/issues'),
    /** For a fault that nobody should read of before it is mended. */
    security: below('/security/advisories/new'),
    community,
    socialProfile,
    email: email && `mailto:${email}`,
    website,
  };
}
