/*
 * Holds passing state of a dubbing run and also changes fields of the open dub, which live
 * elsewhere and are reached through the same `set`.
 */
import { beginSession } from '#page/lib/dubbing/new-session.ts';
import { dialectMatchesLang } from '#page/lib/dubbing/languages.ts';
import type { KeptElsewhere } from './kept-elsewhere.ts';
import { fieldSetters, type SetState } from './slice.ts';

const plain = {
  dubTranscript: '',
  multiLangMode: false,
  previewSegIds: [] as string[],
  speakerClones: {} as Record<string, unknown>,
};
const initial = { ...plain, dubGenNonce: 0, availableEffectPresets: [] as unknown[] };

/** What one run of the dubbing pipeline tells beside the dub itself; it is never saved. */
export const createDubSlice = (set: SetState<typeof initial & KeptElsewhere>) => ({
  ...initial,
  ...fieldSetters(plain, set),
  bumpDubGenNonce: () => set({ dubGenNonce: Date.now() }),
  switchDubLangCode: (code: string) =>
    set(({ dubLangCode, dubDialect }) => {
      // An empty or unchanged code changes nothing; otherwise the dialect stays only if it fits
      // the new language.
      if (!code || code === dubLangCode) return {};
      return {
        dubLangCode: code,
        dubDialect: dialectMatchesLang(dubDialect, code) ? dubDialect : undefined,
      };
    }),
  // Sends the whole map with one entry replaced, because the dub home looks up each line in the
  // map it gets.
  setSegmentEffectPreset: (segId: string, presetId: string) =>
    set(({ segmentEffectPresets }) => ({ segmentEffectPresets: { ...segmentEffectPresets, [segId]: presetId } })),
  setAvailableEffectPresets: (availableEffectPresets: unknown[]) => set({ availableEffectPresets }),
  resetDubState() {
    beginSession();
    set(initial);
  },
});
