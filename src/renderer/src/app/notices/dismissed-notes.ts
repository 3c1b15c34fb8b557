import * as v from 'valibot';
import { storedStore } from '#page/lib/storage/stored-store.ts';
import { readKept, soundEntries } from '#shared/utils/stored.ts';

const MOST_DISMISSED = 50;

const ids = soundEntries(v.string());

/** The ids of the notes that were put away, the last one at the end. */
export const dismissedNotes = storedStore('ondrelle.dismissed-system-notifications', (text) => readKept(ids, text));

export const dismissNote = (id: string): void =>
  dismissedNotes.save([...dismissedNotes.getState().filter((other) => other !== id), id].slice(-MOST_DISMISSED));
