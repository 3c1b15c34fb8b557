import { parseRecord } from '#shared/utils/parse-record.ts';
import { storedStore } from '#page/lib/storage/stored-store.ts';

/** Whether dictation removes from the microphone what the page itself is playing. */
export const aecStore = storedStore<boolean>(
  'ondrelle.dictation-settings.v1',
  (text) => parseRecord(text)['aecEnabled'] === true,
  (aecEnabled) => JSON.stringify({ aecEnabled }),
);

export const getAecEnabled = aecStore.getState;
export const useAecEnabled = aecStore.use;

export function setAecEnabled(value: boolean): void {
  if (value !== getAecEnabled()) aecStore.save(value);
}
