/*
 * Supplies a store with the settings of a take, their starting values and setters, and a counter
 * that is moved by deltas.
 */
import { fieldSetters, type SetState } from './slice.ts';

const plain = {
  text: '',
  refText: '',
  instruct: '',
  language: 'Auto',
  speed: 1,
  steps: 16,
  cfg: 2,
  tShift: 0.1,
  posTemp: 5,
  classTemp: 0,
  layerPenalty: 5,
  denoise: true,
  postprocess: true,
  duration: '',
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
/**
 * The counter stays out of `plain`, from which the setters are made.
 */
const initial = { ...plain, ttsInflight: 0 };

/** The working settings of a take. */
export const createGenerateSlice = (set: SetState<typeof initial>) => ({
  ...initial,
  ...fieldSetters(plain, set),
  // Works from the current state, so overlapping calls add up; an extra -1 at 0 stays 0.
  addTtsInflight: (delta: number) => set(({ ttsInflight }) => ({ ttsInflight: Math.max(0, ttsInflight + delta) })),
});
