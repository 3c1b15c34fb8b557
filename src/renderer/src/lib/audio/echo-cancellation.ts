import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { parseRecord } from '#shared/utils/parse-record.ts';
import { onStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';

const KEY = 'ondrelle.dictation-settings.v1';

const read = () => parseRecord(readStored(KEY))['aecEnabled'] === true;

export const aecStore = createStore<boolean>(read);
onStorageKey(KEY, () => aecStore.setState(read()));

/** Whether dictation removes from the microphone what the page itself is playing. */
export const getAecEnabled = (): boolean => aecStore.getState();

export function setAecEnabled(value: boolean): void {
  if (value === getAecEnabled()) return;
  writeStored(KEY, JSON.stringify({ aecEnabled: value }));
  aecStore.setState(value);
}

export const useAecEnabled = (): boolean => useStore(aecStore);
