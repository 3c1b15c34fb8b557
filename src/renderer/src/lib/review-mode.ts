import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { onStorageKey } from './storage/on-storage-key.ts';
import { readStored, writeStored } from './storage/stored-text.ts';

/** Whether long jobs stop at their checkpoints for a person to look. */
export type ReviewMode = 'on' | 'off';

export const REVIEW_MODE_KEY = 'ondrelle.review-mode.v1';

const stored = (): ReviewMode => (readStored(REVIEW_MODE_KEY) === 'off' ? 'off' : 'on');

export const reviewModeStore = createStore<ReviewMode>(stored);
onStorageKey(REVIEW_MODE_KEY, () => reviewModeStore.setState(stored()));

export const useReviewMode = (): ReviewMode => useStore(reviewModeStore);

export function setReviewMode(mode: ReviewMode): void {
  writeStored(REVIEW_MODE_KEY, mode);
  reviewModeStore.setState(mode);
}
