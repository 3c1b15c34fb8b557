/*
 * Builds the parts of the account, connects them and takes them down again. The switches and the
 * kept token decide together whether somebody counts as signed in, and `reconcile` carries each
 * change of either to the photo cache, the app check and the sync signal. The speech backend gets
 * its tokens through a local bridge, whose address and token are handed over as environment
 * variables. Each part registers its own end, and the ends run in reverse order of registration.
 */
import { join } from 'node:path';
import { atMost } from '#node/at-most.ts';
import type { BackendLink } from '#main/backend/backend-link.ts';
import { setBackendOnlyEnv } from '#main/backend/environment.ts';
import type { Host } from '#main/life/host.ts';
import type { Services, Stop } from '#main/life/services.ts';
import { AccountApi } from './account-api.ts';
import { ACCOUNT_CONFIG, parseAccountConfig } from './account-config.ts';
import { AccountController } from './account-controller.ts';
import { AccountSession } from './account-session.ts';
import { AppCheck } from './app-check.ts';
import { AvatarCache } from './avatar-cache.ts';
import { CloudActivity } from './cloud-activity.ts';
import { cloudAccountsAvailable, cloudOrigins, dashboardLinks, resolveCloudEnvironment } from './cloud-environment.ts';
import { cloudAgents } from './cloud-agents.ts';
import { CloudSwitchStore } from './cloud-switches.ts';
import { registerAccountIpc } from './handlers.ts';
import { startLoopback } from './loopback.ts';
import { OidcClient } from './oidc-client.ts';
import { RefreshTokenStore } from './refresh-token-store.ts';
import { SyncSignal } from './sync-signal.ts';
import { startAccountTokenBridge } from './token-bridge.ts';

const BRIDGE_ENV_OFF = { ONDRELLE_ACCOUNT_BRIDGE_URL: undefined, ONDRELLE_ACCOUNT_BRIDGE_TOKEN: undefined };

const LAST_WRITE_MS = 2000;

/** The optional account. Whatever goes wrong with it, the application starts. */
export const accountServices = (backend: () => { link: BackendLink }): Pick<Services, 'account'> => ({
  async account(host) {
    const ends: Stop[] = [];
    try {
      // `unshift` puts the newest end first, so the bridge closes before the activity stops, and
      // the last token write is waited for at the very end. When the wiring fails halfway, the
      // ends registered until then still run at the stop.
      await wireAccount(
        host,
        () => backend().link,
        (end) => ends.unshift(end),
      );
    } catch (error) {
      console.error(`[account] disabled for this run: ${(error as Error).name}`);
    }
    return async () => {
      for (const end of ends) await end();
    };
  },
});

/** Tests bring a cloud of their own, also to a packaged application. */
function cloudOf({ packaged, testable }: Host['build']['facts']) {
  const { ONDRELLE_ACCOUNT_CONFIG, ONDRELLE_CLOUD_ENV, ONDRELLE_CLOUD_CLIENT_ID } = process.env;
  // The variable counts only in a testable build. A configuration given this way also makes a
  // packaged application count as unpackaged below, so that the requested environment and client
  // id are heard.
  const given = testable && ONDRELLE_ACCOUNT_CONFIG;
  const config = given ? parseAccountConfig(JSON.parse(given)) : ACCOUNT_CONFIG;
  return {
    cloud: resolveCloudEnvironment(config, packaged && !given, ONDRELLE_CLOUD_ENV, ONDRELLE_CLOUD_CLIENT_ID),
    maxAgeSeconds: config.browserSessionMaxAgeSeconds,
  };
}

async function wireAccount(host: Host, link: () => BackendLink, atEnd: (end: Stop) => void): Promise<void> {
  const { shell, build } = host;
  const userData = shell.app.path('userData');
  const { cloud, maxAgeSeconds } = cloudOf(build.facts);
  const available = cloudAccountsAvailable(cloud);
  const switches = new CloudSwitchStore(join(userData, 'cloud-switches.json'));
  // Asked anew each time, so flipping the switch takes hold without a restart.
  const allowed = () => available && switches.get().accountEnabled;

  const activity = new CloudActivity({ allowed, origins: cloudOrigins(cloud), agentFor: cloudAgents() });
  const store = new RefreshTokenStore(join(userData, 'account.json'), shell.keyring);
  const session = new AccountSession({
    oidc: new OidcClient(activity, cloud, maxAgeSeconds),
    startLoopback,
    store,
    activity,
    switches,
    openBrowser: (url) => shell.desktop.openUrl(url),
    signedInPage: cloud.signedInPage,
  });
  const photos = new AvatarCache(join(userData, 'account-avatar.json'));
  const api = new AccountApi(cloud.accountApi, activity, session, photos);
  const controller = new AccountController({
    available,
    switches,
    session,
    api,
    remembered: () => store.persistent(),
    links: dashboardLinks(cloud),
  });
  // Last of all, when nothing asks for it any more. A keyring that waits for a password must not hold up the quit.
  atEnd(() => atMost(LAST_WRITE_MS, store.settled()));
  atEnd(() => activity.stop());
  atEnd(registerAccountIpc(host, controller, session));

  const signedIn = () => allowed() && store.token !== null;
  const appCheck = new AppCheck({
    active: signedIn,
    send: (platform) => api.appCheck({ version: build.facts.version, platform }),
  });
  atEnd(() => appCheck.stop());
  const syncAllowed = () => allowed() && switches.get().syncEnabled;
  let syncSignal: SyncSignal | undefined;
  // `syncSignal` is still undefined during early runs, hence the `?.`.
  const reconcile = () => {
    if (!signedIn()) photos.clear();
    appCheck.reconcile();
    syncSignal?.reconcile();
  };
  atEnd(switches.subscribe(reconcile));
  atEnd(session.onChange(reconcile));
  // `store.token` is null until the kept sign-in has been loaded; a run before that would clear
  // the photos as if nobody were signed in.
  void session.ready.then(reconcile);
  // Without a cloud the pages still get their answers, but there is no bridge and no sync signal.
  if (!available) return;

  const bridge = await startAccountTokenBridge({
    getToken: () => session.getAccessToken(),
    isSyncAllowed: syncAllowed,
    isRemoteBackend: () => link().connection.remote,
    // The bridge compares this number before and after it fetches the token and the context; when
    // it has changed, the backend is told to retry.
    generation: () => session.identityGeneration(),
    async context() {
      // A new sign-in gets to be known by reading the profile.
      const organization = await controller.organizationId();
      // `accountId()` is read only after the wait above; read earlier, it could still be null for
      // a new sign-in.
      return { account_id: session.accountId(), organization_id: organization, sync_api: cloud.syncApi };
    },
    invalidate: () => session.invalidateAccessToken(),
  }).catch((error: unknown) => {
    // The registered ends run only at the stop, so the check is ended here at once. The error goes
    // on to `accountServices`, which logs it and lets the application start.
    appCheck.stop();
    throw error;
  });
  setBackendOnlyEnv({ ONDRELLE_ACCOUNT_BRIDGE_URL: bridge.url, ONDRELLE_ACCOUNT_BRIDGE_TOKEN: bridge.token });
  atEnd(() => {
    // Taken back before the bridge closes, so that an address that no longer answers isn't left
    // behind.
    setBackendOnlyEnv(BRIDGE_ENV_OFF);
    return bridge.close();
  });
  // The constructor takes the present answer as already told. Made before the session is ready, it
  // would start from "no", and the next `reconcile` would send a start for a sign-in that was
  // there all along.
  void session.ready.then(() => {
    syncSignal = new SyncSignal(() => syncAllowed() && session.state().signedIn && session.accountId() !== null, link);
  });
}
