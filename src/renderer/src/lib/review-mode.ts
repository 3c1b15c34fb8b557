import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { onStorageKey } from './storage/on-storage-key.ts';

/** Whether long jobs stop at their checkpoints for a person to look. */
export type ReviewMode = 'on' | 'off';

export const REVIEW_MODE_KEY = 'ondrelle.review-mode.v1';

function stored(): ReviewMode {
  try {
    return localStorage.getItem(REVIEW_MODE_KEY) === 'off' ? 'off' : 'on';
  } catch {
    return 'on';
  }
}

const store = createStore<ReviewMode>(stored);
onStorageKey(REVIEW_MODE_KEY, () => store.setState(stored()));

export const useReviewMode = (): ReviewMode => useStore(store);

export function setReviewMode(mode: ReviewMode): void {
  try {
    localStorage.setItem(REVIEW_MODE_KEY, mode);
  } catch {
    // The choice then lasts as long as the window.
  }
  store.setState(mode);
}
