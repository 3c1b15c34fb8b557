import { parseRecord } from '#shared/utils/parse-record.ts';
import { BUILT_IN_THEMES } from './built-in.ts';
import { HERITAGE_THEME } from './heritage.ts';
import type { ThemeAppearance, ThemeColors, ThemeDefinition } from './roles.ts';

export type ThemeMode = ThemeAppearance | 'system';

/** `light` and `dark` name the palette for that appearance; "default" is the style sheet's own look. */
export type ThemePreferences = { mode: ThemeMode; light: string; dark: string };
export type ResolvedTheme = { theme: ThemeAppearance; paletteId: string };

export const AVAILABLE_PALETTES: readonly ThemeDefinition[] = [...BUILT_IN_THEMES, HERITAGE_THEME];

/** Names that earlier versions stored. */
const FORMER_IDS: Readonly<Record<string, string>> = {
  't3-chat': 'signal',
  grove: 'canopy',
  ocean: 'current',
  ember: 'hearth',
  iris: 'orchid',
  'ondrelle-classic': 'heritage',
};

/** `legacy` is the value of the key that held only the mode. */
export function parseThemePreferences(raw: string | null, legacy: string | null): ThemePreferences {
  const stored = parseRecord(raw);
  const { mode } = stored;
  return {
    mode: mode === 'light' || mode === 'dark' || mode === 'system' ? mode : legacy === 'light' ? 'light' : 'dark',
    light: knownPalette(stored['light']),
    dark: knownPalette(stored['dark']),
  };
}

function knownPalette(value: unknown): string {
  if (typeof value !== 'string') return 'default';
  const id = Object.hasOwn(FORMER_IDS, value) ? FORMER_IDS[value] : value;
  return AVAILABLE_PALETTES.find((palette) => palette.id === id)?.id ?? 'default';
}

export function resolveTheme(preferences: ThemePreferences, systemDark: boolean): ResolvedTheme {
  const theme = preferences.mode === 'system' ? (systemDark ? 'dark' : 'light') : preferences.mode;
  return { theme, paletteId: preferences[theme] };
}

export function getThemeColorsForAppearance(
  theme: ThemeDefinition,
  appearance: ThemeAppearance,
): ThemeColors | undefined {
  return theme.appearance === appearance ? theme.colors : theme.variants?.[appearance];
}

export function paletteColors(id: string, appearance: ThemeAppearance): ThemeColors | undefined {
  const theme = AVAILABLE_PALETTES.find((palette) => palette.id === id);
  return theme && getThemeColorsForAppearance(theme, appearance);
}
