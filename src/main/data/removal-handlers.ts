import { join } from 'node:path';
import { atMost } from '#node/at-most.ts';
import { resetRoots, type ResetRoots } from '#main/backend/backend-storage.ts';
import type { Maintenance } from '#main/backend/maintenance.ts';
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { samePath } from '#main/files/paths.ts';
import { KnownFailure, refusal } from '#shared/utils/known-failure.ts';
import type { BackendStage } from '#shared/wire/backend.ts';
import type { ShellKey } from '#shell/port.ts';
import { modelsFolderOf, purgeResetScopes, scanResetScopes } from './reset.ts';
import { scheduleUninstallCleanup } from './uninstall-cleanup.ts';
import type { UninstallRoots } from './uninstall-candidate.ts';
import { createUninstallPlan, scanUninstallTargets } from './uninstall.ts';

export interface RemovalServices {
  supervisor: BackendSupervisor;
  maintenance: Maintenance;
  folders: { home: string; temp: string; userData: string; logs: string };
  /** What of the backend's runtime lies outside the application's folder and may be removed. */
  ownedRuntimeEntries: () => readonly string[];
  /** What the application has unpacked to run from. */
  unpacked: string | undefined;
  /** The program that removes everything after the end. */
  cleanup: readonly [string, ...string[]];
  /** What the application has left outside these folders, such as keys in the desktop's keyring. */
  elsewhere: readonly Pick<ShellKey, 'forget'>[];
  /** Ends the application, whatever happens. */
  leave: () => void;
}

/** A keyring that waits for a password doesn't hold up the end. */
const KEYRING_MS = 2000;
const GIVEN_UP: ReadonlySet<BackendStage> = new Set(['crashed', 'failed', 'port_in_use', 'setup_required']);

type Members = NonNullable<BridgeHandlers['maintenance']>;

/** What the page may have removed. Each path comes from the backend and the host, never from the page. */
export function removalHandlers({
  supervisor,
  maintenance,
  folders,
  ownedRuntimeEntries,
  unpacked,
  cleanup,
  elsewhere,
  leave,
}: RemovalServices): Required<Pick<Members, 'scanReset' | 'purgeReset' | 'scanUninstall' | 'purgeUninstall'>> {
  const { home, temp, userData, logs } = folders;
  const assertLocal = (message: string) => {
    if (supervisor.status.remote) throw new KnownFailure(message, { kind: 'local_only' });
  };
  /** As the backend tells them. Of one that won't start, the host knows them by itself. */
  async function backendRoots(): Promise<ResetRoots> {
    try {
      return await resetRoots(supervisor);
    } catch (error) {
      if (!GIVEN_UP.has(supervisor.status.stage)) throw error;
      const data = supervisor.dataDirectory;
      return { data, models: modelsFolderOf(data), logs: null };
    }
  }
  /** The folders of the list that the user has seen last. */
  let shown: ResetRoots | undefined;
  async function scopeRoots() {
    assertLocal('Reset is available for the local backend only');
    return { ...(await backendRoots()), temp };
  }
  async function uninstallRoots(): Promise<UninstallRoots> {
    assertLocal('local_only');
    return {
      ...(await backendRoots()),
      logs,
      environment: userData,
      runtimeEnvironment: ownedRuntimeEntries(),
      userEnvironment: join(home, '.config/kestrane'),
    };
  }

  return {
    async scanReset() {
      const roots = await scopeRoots();
      const entries = await scanResetScopes(roots, home);
      shown = roots;
      return entries;
    },

    async purgeReset(_caller, scopes) {
      assertLocal('Reset is available for the local backend only');
      return await maintenance.withOwnBackend('Reset is already running', async ({ start, stop }) => {
        const roots = await scopeRoots();
        if (!shown || !sameRoots(shown, roots)) throw refusal('reset_folders_changed');
        await stop();
        const report = await purgeResetScopes(roots, scopes, home);
        await start();
        return { ...report, restarted: true };
      });
    },

    scanUninstall: async () => scanUninstallTargets(await uninstallRoots(), home),

    async purgeUninstall(_caller, includeModels) {
      await maintenance.withOwnBackend('maintenance_busy', async ({ stop }) => {
        const plan = await createUninstallPlan(await uninstallRoots(), includeModels, home);
        if (plan.refused.length > 0) throw refusal('unsafe_uninstall_target');
        await stop();
        const targets = [...plan.targets, ...(unpacked ? [{ path: unpacked, kind: 'app' as const }] : [])];
        await scheduleUninstallCleanup({ ...plan, targets }, { command: cleanup, temp });
        // The program waits for this process: from here on there is no way back, and the backend must not start again.
        const forgotten = Promise.allSettled(elsewhere.map((one) => one.forget()));
        await supervisor.shutdown().catch((error: unknown) => console.error('[data] Leaving all the same', error));
        await atMost(KEYRING_MS, forgotten);
      });
      leave();
    },
  };
}

const sameRoots = (one: ResetRoots, other: ResetRoots) =>
  (['data', 'models', 'logs'] as const).every((key) => samePath(one[key] ?? '', other[key] ?? ''));
