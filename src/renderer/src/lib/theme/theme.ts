/*
 * Keeps the theme preferences and what they resolve to in one store, and paints the result on the
 * document's root. Loading the module applies the stored choice once. After that, a patch from the
 * page, a switch of the system's appearance and a change in storage all end in `refresh`, which
 * styles the root before the store tells its subscribers.
 */
import { create, type StoreApi } from 'zustand';
import { onStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import {
  paletteColors,
  parseThemePreferences,
  resolveTheme,
  type ResolvedTheme,
  type ThemeMode,
  type ThemePreferences,
} from './preferences.ts';
import { colorVariable, THEME_COLOR_ROLES } from './roles.ts';

export const THEME_KEY = 'ondrelle.theme.v2';
const LEGACY_KEY = 'ondrelle.theme';

const systemDark = matchMedia('(prefers-color-scheme: dark)');

const readPreferences = () => parseThemePreferences(readStored(THEME_KEY), readStored(LEGACY_KEY));

function applyTheme({ theme, paletteId }: ResolvedTheme): void {
  const root = document.documentElement;
  root.classList.toggle('dark', theme === 'dark');
  root.style.colorScheme = theme;
  const colors = paletteColors(paletteId, theme);
  if (colors) root.dataset['themeId'] = paletteId;
  else delete root.dataset['themeId'];
  for (const role of THEME_COLOR_ROLES) {
    // Without colours the properties must go, or those of the palette shown before would stay on
    // the root.
    if (colors) root.style.setProperty(colorVariable(role), colors[role]);
    else root.style.removeProperty(colorVariable(role));
  }
}

const resolve = (preferences: ThemePreferences) => ({
  ...preferences,
  ...resolveTheme(preferences, systemDark.matches),
});

const useThemeStore = create<ThemePreferences & ResolvedTheme>(() => resolve(readPreferences()));

/** For those who follow the theme without drawing anything. */
export const themeStore: StoreApi<ThemePreferences & ResolvedTheme> = useThemeStore;

function refresh(preferences: ThemePreferences): void {
  const next = resolve(preferences);
  applyTheme(next);
  // `true` replaces the whole state instead of merging, so `next` has to hold preferences and
  // resolved fields alike.
  useThemeStore.setState(next, true);
}

export function updateTheme(patch: Partial<ThemePreferences>): void {
  // The state also holds `theme` and `paletteId`; picking three fields keeps these derived values
  // out of storage.
  const { mode, light, dark } = { ...useThemeStore.getState(), ...patch };
  const preferences = parseThemePreferences(JSON.stringify({ mode, light, dark }), null);
  writeStored(THEME_KEY, JSON.stringify(preferences));
  refresh(preferences);
}

export function setTheme(mode: ThemeMode): void {
  updateTheme({ mode });
}

/** The preferences, what they come to now, and how to change them. */
export function useTheme() {
  return { ...useThemeStore(), setTheme, updateTheme };
}

applyTheme(useThemeStore.getState());

systemDark.addEventListener('change', () => {
  const state = useThemeStore.getState();
  // The old resolved fields in `state` do no harm: `resolve` spreads fresh ones over them.
  if (state.mode === 'system') refresh(state);
});
const reread = () => refresh(readPreferences());
onStorageKey(THEME_KEY, reread);
window.addEventListener('storage', (event) => {
  // Another window emptied the whole storage.
  if (event.key === null) reread();
});
