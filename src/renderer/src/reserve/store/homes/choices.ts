/*
 * Gathers personal settings from their separate stores into one flat set of fields. `read`
 * translates them into the units and names used here, `write` translates them back and touches
 * only the fields it is given, and `follow` passes on changes from the sources. The two
 * translations have to match: a scale of 125 reads as 1.25, and 1.25 is written as the scale
 * nearest to 125.
 */
import { dismissedNotes } from '#page/app/notices/dismissed-notes.ts';
import { livePreview } from '#page/features/dubbing/live-preview/live-preview.ts';
import { i18n, setAppLanguage } from '#page/i18n/index.ts';
import { aecStore, setAecEnabled } from '#page/lib/audio/echo-cancellation.ts';
import { reviewModeStore, setReviewMode } from '#page/lib/review-mode.ts';
import { appearanceScales, appearanceStore, updateAppearance } from '#page/lib/theme/appearance.ts';
import { themeStore, updateTheme } from '#page/lib/theme/theme.ts';
import { favorites } from '#page/lib/voices/favorites.ts';
import type { Home } from './home.ts';

const read = () => ({
  reviewMode: reviewModeStore.getState(),
  aecEnabled: aecStore.getState(),
  /** The palette that shows. */
  theme: themeStore.getState().paletteId,
  locale: i18n.language,
  uiScale: appearanceStore.getState().scale / 100,
  font: appearanceStore.getState().font === 'system' ? 'system' : 'default',
  dubLivePreview: livePreview.getState(),
  favoriteArchetypeIds: favorites.getState(),
  dismissedNotificationIds: dismissedNotes.getState(),
});

/**
 * On a tie the earlier scale stays, because only a strictly smaller distance replaces it.
 */
const nearestScale = (wanted: number) =>
  appearanceScales.reduce((best, scale) => (Math.abs(scale - wanted) < Math.abs(best - wanted) ? scale : best));

export const choices: Home<ReturnType<typeof read>> = {
  read,
  write({ reviewMode, aecEnabled, theme, locale, uiScale, font, dubLivePreview, ...lists }) {
    if (reviewMode !== undefined) setReviewMode(reviewMode);
    if (aecEnabled !== undefined) setAecEnabled(aecEnabled);
    // The palette is stored under the key of the theme in force at this moment.
    if (theme !== undefined) updateTheme({ [themeStore.getState().theme]: theme });
    if (locale !== undefined) void setAppLanguage(locale);
    if (uiScale !== undefined) updateAppearance({ scale: nearestScale(uiScale * 100) });
    // The page has two fonts.
    if (font !== undefined) updateAppearance({ font: font === 'system' ? 'system' : 'inter' });
    if (dubLivePreview !== undefined) livePreview.save(dubLivePreview);
    // An empty list is truthy and is saved, so the last favorite can be removed; a field left out
    // is skipped.
    if (lists.favoriteArchetypeIds) favorites.save(lists.favoriteArchetypeIds);
    if (lists.dismissedNotificationIds) dismissedNotes.save(lists.dismissedNotificationIds);
  },
  follow(tell) {
    for (const store of [
      reviewModeStore,
      aecStore,
      themeStore,
      appearanceStore,
      livePreview,
      favorites,
      dismissedNotes,
    ])
      store.subscribe(tell);
    // The language is read from i18n and not from a store, so its changes come as an event.
    i18n.on('languageChanged', tell);
  },
};
