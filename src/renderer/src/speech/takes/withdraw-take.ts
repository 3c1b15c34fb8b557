import { closeDockOfTake } from '#page/lib/takes/now-playing.ts';
import { closeLatestOutput, outputStore } from '../generation/latest-output.ts';
import { openTake, selectedTake } from './take-memory.ts';

/**
 * A deleted take leaves the page wherever it shows: its sound can't be played or saved any more. Without an id, all
 * have been deleted.
 */
export function withdrawTake(id?: string): void {
  const isGone = (shown: string | null | undefined) => id === undefined || shown === id;
  if (isGone(selectedTake()?.id)) openTake(null);
  if (isGone(outputStore.getState().result?.id)) closeLatestOutput();
  closeDockOfTake(id);
}
