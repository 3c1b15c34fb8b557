import type { AccountState } from '#shared/wire/account.ts';
import type { AccountConfig, CloudEndpoints, EnvironmentName } from './account-config.ts';

/** The cloud that this run would talk to. */
export interface CloudEnvironment extends CloudEndpoints {
  readonly name: EnvironmentName;
  /** Where the browser ends up after a sign-in. */
  readonly signedInPage: string;
  readonly clientId: string;
}

/** A packaged application has one cloud; a developer may name another one. */
export function resolveCloudEnvironment(
  { environments }: Pick<AccountConfig, 'environments'>,
  packaged: boolean,
  requestedName?: string,
  requestedClientId?: string,
): CloudEnvironment {
  const known = !packaged && requestedName !== undefined && Object.hasOwn(environments, requestedName);
  const name = known ? (requestedName as EnvironmentName) : 'prod';
  const { clientId, ...endpoints } = environments[name];
  return {
    name,
    ...endpoints,
    signedInPage: `${endpoints.dashboard}/desktop-signed-in`,
    clientId: (!packaged && requestedClientId?.trim()) || clientId,
  };
}

/** Names that are reserved for what doesn't exist stand for a cloud that nobody has set up yet. */
export const cloudAccountsAvailable = ({ clientId, dashboard }: CloudEnvironment): boolean =>
  clientId !== '' && !new URL(dashboard).hostname.endsWith('.invalid');

/** The speech backend alone talks to the place for settings, so that one isn't among them. */
export const cloudOrigins = ({ issuer, accountApi, dashboard }: CloudEnvironment): ReadonlySet<string> =>
  new Set([issuer, accountApi, dashboard].map((address) => new URL(address).origin));

export const dashboardLinks = ({ dashboard }: CloudEnvironment): NonNullable<AccountState['links']> => ({
  profile: `${dashboard}/settings/profile`,
  deletion: `${dashboard}/settings/deletion-review`,
});
