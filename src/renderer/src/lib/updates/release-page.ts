import { outsideAddresses } from '#shared/config/outside-addresses.ts';

const RELEASED = /^\d+\.\d+\.\d+(?:-beta\.\d+)?$/;

/** Where a version's news stand; for one that was never released, such as a developer's, the list of all. */
export function releasePage(version = ''): string | null {
  const { repository } = outsideAddresses;
  if (!repository) return null;
  const number = version.trim().replace(/^v/, '');
  return `${repository.home}/releases${RELEASED.test(number) ? `/tag/v${number}` : ''}`;
}
