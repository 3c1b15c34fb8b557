import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import type { UpdateState } from '#shared/wire/updates.ts';

const RELEASED = /^\d+\.\d+\.\d+(?:-beta\.\d+)?$/;

/** Where a version's news stand; for one that was never released, such as a developer's, the list of all. */
export function releasePage(state: Pick<UpdateState, 'releasesPage'> | undefined, version = ''): string | null {
  const { repository } = outsideAddresses;
  const all = state?.releasesPage ?? (repository && `${repository.home}/releases`);
  if (!all) return null;
  const number = version.trim().replace(/^v/, '');
  return `${all}${RELEASED.test(number) ? `/tag/v${number}` : ''}`;
}
