import { outsideAddresses } from '#shared/config/outside-addresses.ts';

const RELEASED = /^\d+\.\d+\.\d+(?:-beta\.\d+)?$/;

/** Where a version's news stand; for one that was never released, such as a developer's, the list of all. */
export function releasePage(version: string): string | null {
  const { repository } = outsideAddresses;
  if (!repository) return null;
  return `${repository.home}/releases${RELEASED.test(version) ? `/tag/v${version}` : ''}`;
}
