import { fieldSetters, type SetState } from './slice.ts';

const plain = { keepSeed: false };
const initial = { ...plain, ttsInflight: 0 };

/** What is known of takes beside their settings. */
export const createGenerateSlice = (set: SetState<typeof initial>) => ({
  ...initial,
  ...fieldSetters(plain, set),
  addTtsInflight: (delta: number) => set(({ ttsInflight }) => ({ ttsInflight: Math.max(0, ttsInflight + delta) })),
});
