import type { BackendStage } from '#shared/wire/backend.ts';

/** A request may be sent and will be answered, late if the backend is busy. */
export const isBackendReachable = (stage: BackendStage): boolean => stage === 'ready' || stage === 'unresponsive';

const FAILED: ReadonlySet<BackendStage> = new Set(['crashed', 'failed', 'port_in_use']);

/** Gone, and not on its way back: somebody has to try again. */
export const isBackendFailed = (stage: BackendStage): boolean => FAILED.has(stage);

/** What lies on the disk stays as it is: the backend answers, or it waits for somebody to set it up or to try again. */
export const isBackendSettled = (stage: BackendStage): boolean =>
  isBackendReachable(stage) || isBackendFailed(stage) || stage === 'setup_required';

/** Alive, but held by a long job; it comes back by itself. */
export const isBackendBusy = (stage: BackendStage): boolean => stage === 'unresponsive';
