import { useSyncExternalStore } from 'react';
import { onStorageKey } from '#page/lib/storage/on-storage-key.ts';

const KEY = 'ondrelle.dictation-settings.v1';

function read() {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? 'null');
    return typeof stored === 'object' && stored !== null && 'aecEnabled' in stored && stored.aecEnabled === true;
  } catch {
    return false;
  }
}

let enabled = read();
const listeners = new Set<() => void>();

function change(value: boolean) {
  if (value === enabled) return;
  enabled = value;
  for (const listener of listeners) listener();
}

onStorageKey(KEY, () => change(read()));

/** Whether dictation removes from the microphone what the page itself is playing. */
export function getAecEnabled() {
  return enabled;
}

export function setAecEnabled(value: boolean) {
  if (value === enabled) return;
  try {
    localStorage.setItem(KEY, JSON.stringify({ aecEnabled: value }));
  } catch {
    // Without storage the switch still holds until the window closes.
  }
  change(value);
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export function useAecEnabled() {
  return useSyncExternalStore(subscribe, getAecEnabled, () => false);
}
