import { useEffect, useRef } from 'react';
import { abortableDelay } from '#page/lib/abortable-delay.ts';
import { useAccount } from '#page/lib/account/use-account.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { forgetAgreement } from './agreement.ts';
import { startCloudSyncRuntime } from './sync-runtime.ts';
import { useSyncStatus } from './sync-status.ts';

const STATUS_MS = 15_000;
const RETRY_MS = 3000;

/** What kept a start from working, such as a busy backend or a full disk, may be over in a moment. */
async function startUnless(over: AbortSignal, device: string | undefined): Promise<(() => void) | undefined> {
  while (!over.aborted) {
    try {
      return await startCloudSyncRuntime({ api: apiJson, capture: getBridge()?.capture, device });
    } catch {
      await abortableDelay(RETRY_MS, over).catch(() => undefined);
    }
  }
  return undefined;
}

/** Mounted once: shares the settings of this page with the person's other devices while that is wanted. */
export function CloudSyncRuntime(): null {
  const { state } = useAccount();
  const isActive = Boolean(state?.available && state.signedIn && state.accountEnabled && state.syncEnabled);
  const { status } = useSyncStatus(state?.accountId ?? null, STATUS_MS, isActive);
  const isWanted = isActive && status?.enabled === true;
  const isNotSetUp = isActive && status?.enabled === false;
  const device = status?.device_id;
  const choices = JSON.stringify(status?.choices);

  useEffect(() => {
    if (isActive) return;
    // Whoever signs in next must not see the devices of the one before.
    for (const queryKey of [queryKeys.cloudSyncStatus, queryKeys.cloudSyncDevices])
      queryClient.removeQueries({ queryKey });
  }, [isActive]);

  useEffect(() => {
    if (isNotSetUp) forgetAgreement();
  }, [isNotSetUp]);

  const ended = useRef<Promise<void>>(Promise.resolve());

  // Which keys take part follows from the choices, and is asked once at the start.
  useEffect(() => {
    if (!isWanted) return;
    const over = new AbortController();
    // Only one at a time may listen to the storage.
    const starting = ended.current.then(() => startUnless(over.signal, device));
    return () => {
      over.abort();
      ended.current = starting.then((stop) => stop?.());
    };
  }, [isWanted, device, choices]);
  return null;
}
