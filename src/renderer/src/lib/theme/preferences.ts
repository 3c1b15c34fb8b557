/*
 * Turns the stored theme choice into colours. Stored text is parsed into a mode and one palette id
 * per appearance, `resolveTheme` settles the appearance and picks its id, and `paletteColors`
 * looks up the colours for both.
 */
import * as v from 'valibot';
import { ifSound, readKept, usually } from '#shared/utils/stored.ts';
import { BUILT_IN_THEMES } from './built-in.ts';
import { HERITAGE_THEME } from './heritage.ts';
import type { ThemeAppearance, ThemeColors, ThemeDefinition } from './roles.ts';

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

/**
 * The check comes after the renaming, so a stored 'ocean' passes as 'current'. `hasOwn` keeps a
 * text such as "toString" from finding something inherited.
 */
const palette = usually(
  v.pipe(
    v.string(),
    v.transform((id) => (Object.hasOwn(FORMER_IDS, id) ? FORMER_IDS[id]! : id)),
    v.check((id) => AVAILABLE_PALETTES.some((known) => known.id === id)),
  ),
  'default',
);
const mode = v.picklist(['light', 'dark', 'system']);
export type ThemeMode = v.InferOutput<typeof mode>;

/** `light` and `dark` name the palette for that appearance; "default" is the style sheet's own look. */
const preferences = v.object({ mode: ifSound(mode), light: palette, dark: palette });
export type ThemePreferences = Required<v.InferOutput<typeof preferences>>;

/** `legacy` is the value of the key that held only the mode. */
export function parseThemePreferences(raw: string | null, legacy: string | null): ThemePreferences {
  const stored = readKept(preferences, raw);
  // Without a sound stored mode only a legacy 'light' gives light; everything else, null included,
  // gives dark.
  return { ...stored, mode: stored.mode ?? (legacy === 'light' ? 'light' : 'dark') };
}

export function resolveTheme(preferences: ThemePreferences, systemDark: boolean): ResolvedTheme {
  const theme = preferences.mode === 'system' ? (systemDark ? 'dark' : 'light') : preferences.mode;
  // The appearance doubles as the name of the field that holds its palette.
  return { theme, paletteId: preferences[theme] };
}

export function getThemeColorsForAppearance(
  theme: ThemeDefinition,
  appearance: ThemeAppearance,
): ThemeColors | undefined {
  // Undefined when the theme has no variant for that appearance.
  return theme.appearance === appearance ? theme.colors : theme.variants?.[appearance];
}

export function paletteColors(id: string, appearance: ThemeAppearance): ThemeColors | undefined {
  // 'default' is no palette's id, so it ends as undefined: there are no colours to set over the
  // style sheet's.
  const theme = AVAILABLE_PALETTES.find((palette) => palette.id === id);
  return theme && getThemeColorsForAppearance(theme, appearance);
}
