/*
 * Keeps one on/off setting as JSON text under a fixed key, with a getter for plain code and a hook
 * for components.
 */
import * as v from 'valibot';
import { readKept, usually } from '#shared/utils/stored.ts';
import { storedStore } from '#page/lib/storage/stored-store.ts';

const settings = v.object({ aecEnabled: usually(v.boolean(), false) });

/** Whether dictation removes from the microphone what the page itself is playing. */
export const aecStore = storedStore<boolean>(
  'ondrelle.dictation-settings.v1',
  (text) => readKept(settings, text).aecEnabled,
  (aecEnabled) => JSON.stringify({ aecEnabled }),
);

export const getAecEnabled = aecStore.getState;
export const useAecEnabled = aecStore.use;

export function setAecEnabled(value: boolean): void {
  // Saves only a real change; setting the same value again does nothing.
  if (value !== getAecEnabled()) aecStore.save(value);
}
