import type { BackendStage } from '#shared/wire/backend.ts';

/** A request may be sent and will be answered, late if the backend is busy. */
export const isBackendReachable = (stage: BackendStage): boolean => stage === 'ready' || stage === 'unresponsive';

/** Alive, but held by a long job; it comes back by itself. */
export const isBackendBusy = (stage: BackendStage): boolean => stage === 'unresponsive';
