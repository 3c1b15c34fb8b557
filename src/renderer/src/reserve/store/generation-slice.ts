import { fieldSetters, type SetState } from './slice.ts';

const plain = {
  language: 'Auto',
  vdStates: {
    Gender: 'Auto',
    Age: 'Auto',
    Pitch: 'Auto',
    Style: 'Auto',
    EnglishAccent: 'Auto',
    ChineseDialect: 'Auto',
  },
  designSeed: null as number | null,
  keepSeed: false,
};
const initial = { ...plain, ttsInflight: 0 };

/** What decides a take beside the settings of voice cloning. */
export const createGenerateSlice = (set: SetState<typeof initial>) => ({
  ...initial,
  ...fieldSetters(plain, set),
  addTtsInflight: (delta: number) => set(({ ttsInflight }) => ({ ttsInflight: Math.max(0, ttsInflight + delta) })),
});
