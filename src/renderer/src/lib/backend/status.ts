import { onlineManager } from '@tanstack/react-query';
import { useSyncExternalStore } from 'react';
import { DEFAULT_BACKEND_PORT } from '#shared/config/app-config.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { getBridge } from '../bridge.ts';
import { isBackendReachable } from './stage.ts';

/** Outside the window nothing tells of the backend: requests find out by themselves. */
const FALLBACK: BackendStatus = {
  stage: 'ready',
  baseUrl: '',
  port: DEFAULT_BACKEND_PORT,
  managed: false,
  remote: false,
  elapsedMs: 0,
  logTail: [],
};

let current: BackendStatus = getBridge()?.backend ? { ...FALLBACK, stage: 'attaching' } : FALLBACK;
/** Counts publications and dropped subscriptions, so that an older snapshot never overwrites a newer push. */
let revision = 0;
let published = false;
let unsubscribeBridge: (() => void) | null = null;
const listeners = new Set<() => void>();

function updateOnline(): void {
  if (!published || !getBridge()?.backend) return;
  onlineManager.setOnline(isBackendReachable(current.stage) && (!current.remote || navigator.onLine));
}

function publish(status: BackendStatus): void {
  revision += 1;
  current = status;
  published = true;
  updateOnline();
  for (const listener of listeners) listener();
}

if (typeof window !== 'undefined') {
  // The query cache listens to the browser's own connection; inside the window the backend's state decides alone.
  if (getBridge()?.backend) onlineManager.setEventListener(() => undefined);
  window.addEventListener('online', updateOnline);
  window.addEventListener('offline', updateOnline);
}

export const getBackendStatusSnapshot = (): BackendStatus => current;

export function subscribeBackendStatus(listener: () => void): () => void {
  listeners.add(listener);
  const backend = getBridge()?.backend;
  if (backend && !unsubscribeBridge) {
    unsubscribeBridge = backend.onStatus(publish);
    const asked = revision;
    backend.getStatus().then(
      (status) => {
        if (unsubscribeBridge && revision === asked) publish(status);
      },
      () => {},
    );
  }
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0 || !unsubscribeBridge) return;
    unsubscribeBridge();
    unsubscribeBridge = null;
    revision += 1;
  };
}

export const useBackendStatus = (): BackendStatus =>
  useSyncExternalStore(subscribeBackendStatus, getBackendStatusSnapshot, () => FALLBACK);

/** Whether queries may ask the backend now; follows its state. */
export const useBackendReachable = (): boolean =>
  useSyncExternalStore(subscribeBackendStatus, () => isBackendReachable(current.stage));
