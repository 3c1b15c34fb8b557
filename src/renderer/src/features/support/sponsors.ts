/** From the highest to the lowest, as they are shown. */
const SPONSOR_TIERS = ['strategic', 'company', 'development', 'community', 'supporter'] as const;
type Tier = (typeof SPONSOR_TIERS)[number];

export interface Sponsor {
  name: string;
  /** A picture that comes with the application. */
  logoUrl: string;
  url: string;
  tier: string;
}

/** Who pays for the work on the application. */
export const SPONSORS: readonly Sponsor[] = [];

/** Those of a tier that isn't known come last, without a heading. */
export function sponsorGroups(sponsors: readonly Sponsor[]): { tier: Tier | null; sponsors: Sponsor[] }[] {
  const known: readonly string[] = SPONSOR_TIERS;
  return [...SPONSOR_TIERS, null]
    .map((tier) => ({
      tier,
      sponsors: sponsors.filter((sponsor) => (tier ? sponsor.tier === tier : !known.includes(sponsor.tier))),
    }))
    .filter((group) => group.sponsors.length > 0);
}
