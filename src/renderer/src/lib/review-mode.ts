import { storedStore } from './storage/stored-store.ts';

/** Whether long jobs stop at their checkpoints for a person to look. */
export type ReviewMode = 'on' | 'off';

export const reviewModeStore = storedStore<ReviewMode>(
  'ondrelle.review-mode.v1',
  (text) => (text === 'off' ? 'off' : 'on'),
  String,
);

export const useReviewMode = reviewModeStore.use;
export const setReviewMode = reviewModeStore.save;
