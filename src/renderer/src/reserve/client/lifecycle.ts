/*
 * Asks the host through the bridge how the backend stands and folds its stages into four, where no
 * bridge, a stage that nothing here matches or a failed call gives 'unknown' instead of an error.
 */
import { getBridge } from '#page/lib/bridge.ts';
import { isBackendBusy } from '#page/lib/backend/stage.ts';

/** What the host says about the backend's life, for a request that got no answer. */
export interface LifecycleProbe {
  stage: 'ready' | 'starting' | 'failed' | 'unknown';
  /** Why it failed. */
  message: string | null;
}

const UNKNOWN: LifecycleProbe = { stage: 'unknown', message: null };

export async function backendLifecycleStage(): Promise<LifecycleProbe> {
  try {
    const status = await getBridge()?.backend.getStatus();
    switch (status?.stage) {
      case 'ready':
        return { stage: 'ready', message: null };
      case 'failed':
      case 'crashed':
      case 'port_in_use':
        // A blank message counts as none, because `||` passes over '' as well, and then the last
        // log line speaks.
        return { stage: 'failed', message: status.message?.trim() || status.logTail.at(-1)?.trim() || null };
      case 'setup_required':
      case 'installing':
      case 'attaching':
      case 'starting':
        return { stage: 'starting', message: null };
      default:
        return status && isBackendBusy(status.stage) ? { stage: 'starting', message: null } : UNKNOWN;
    }
  } catch {
    return UNKNOWN;
  }
}
