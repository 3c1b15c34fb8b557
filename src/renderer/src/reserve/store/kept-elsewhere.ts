import { i18n, setAppLanguage } from '#page/i18n/index.ts';
import { aecStore, setAecEnabled } from '#page/lib/audio/echo-cancellation.ts';
import { cloneSettingsStore, patchCloneSettings, type CloneSettings } from '#page/lib/clone-settings.ts';
import { reviewModeStore, setReviewMode } from '#page/lib/review-mode.ts';
import { themeStore, updateTheme } from '#page/lib/theme/theme.ts';
import { fieldSetters, type SetState } from './slice.ts';

/** The language isn't among them: here a story has one of its own. */
type TakeSettings = Omit<
  CloneSettings,
  | 'language'
  | 'selectedProfileId'
  | 'direction'
  | 'emotionMode'
  | 'emotionText'
  | 'emotionAlpha'
  | 'emotionVector'
  | 'wavBits'
  | 'effectPreset'
  | 'presetVoice'
  | 'autoPlay'
  | 'showOverrides'
>;

function takeSettings(): TakeSettings {
  const { text, refText, instruct, duration, steps, speed, denoise, postprocess, ...rest } =
    cloneSettingsStore.getState();
  const { cfg, tShift, posTemp, classTemp, layerPenalty } = rest;
  const sampling = { steps, cfg, speed, tShift, posTemp, classTemp, layerPenalty, denoise, postprocess };
  return { text, refText, instruct, duration, ...sampling };
}

/** Choices whose home is another part of the page: this store only reads them there, and hands changes on. */
export const readKeptElsewhere = () => ({
  ...takeSettings(),
  reviewMode: reviewModeStore.getState(),
  aecEnabled: aecStore.getState(),
  /** The palette that shows. */
  theme: themeStore.getState().paletteId,
  locale: i18n.language,
});
type KeptElsewhere = ReturnType<typeof readKeptElsewhere>;

function handOn({ reviewMode, aecEnabled, theme, locale, ...settings }: Partial<KeptElsewhere>): void {
  if (Object.keys(settings).length > 0) patchCloneSettings(settings);
  if (reviewMode !== undefined) setReviewMode(reviewMode);
  if (aecEnabled !== undefined) setAecEnabled(aecEnabled);
  if (theme !== undefined) updateTheme({ [themeStore.getState().theme]: theme });
  if (locale !== undefined) void setAppLanguage(locale);
}

export function createKeptElsewhereSlice(set: SetState<{ localeChosen: boolean }>) {
  const initial = readKeptElsewhere();
  const setters = fieldSetters(initial, (patch) =>
    handOn(typeof patch === 'function' ? patch(readKeptElsewhere()) : patch),
  );
  return {
    ...initial,
    ...setters,
    setLocale(locale: string) {
      set({ localeChosen: true });
      handOn({ locale });
    },
  };
}

export function followKeptElsewhere(tell: () => void): void {
  for (const store of [cloneSettingsStore, reviewModeStore, aecStore, themeStore]) store.subscribe(tell);
  i18n.on('languageChanged', tell);
}
