export interface Contributor {
  /** On the code host. */
  login: string;
  /** The address of a picture within the application. */
  portrait: string | null;
  commits: number;
}

export interface Maintainer extends Contributor {
  name: string;
  /** Has begun the studio. */
  creator: boolean;
  website: string | null;
  social: { address: string; handle: string } | null;
}

/** The people who build the studio, in the order in which they are shown. A release names them; without any, none are. */
export const contributors: { core: readonly Maintainer[]; others: readonly Contributor[] } = { core: [], others: [] };
