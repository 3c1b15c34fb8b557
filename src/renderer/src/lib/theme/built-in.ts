/*
 * Makes the built-in themes from a few anchor colours each. Every theme runs through `makePalette`
 * twice, for its light colours and for its dark variant. Text and error colours are shared by all
 * themes of one appearance, while canvas, accent and action are the theme's own. All of it is
 * computed once, when the module loads.
 */
import type { Oklch } from './oklch.ts';
import { makePalette, type PaletteAnchors } from './palette.ts';
import type { ThemeDefinition } from './roles.ts';

/**
 * The themes come out in this order. The id type is derived from the list, so an id without an
 * entry in `GIVEN` doesn't compile.
 */
export const BUILT_IN_THEME_IDS = ['signal', 'canopy', 'current', 'hearth', 'orchid'] as const;
type BuiltInThemeId = (typeof BUILT_IN_THEME_IDS)[number];

/**
 * `satisfies` keeps these as tuples of three; without it they would widen to number[] and not fit
 * an anchor.
 */
const LIGHT = {
  text: [0.222003, 0.03479, 328.979] satisfies Oklch,
  error: [0.637823, 0.237287, 25.436] satisfies Oklch,
};
const DARK = {
  text: [0.990339, 0.008411, 325.64] satisfies Oklch,
  error: [0.655108, 0.221148, 23.473] satisfies Oklch,
};

type Hues = Omit<PaletteAnchors, 'text' | 'error'>;

/**
 * Where `actionHover` is missing, the palette mixes it. Canopy's light action has white on it and
 * goes 10 % towards black, from lightness 0.535 to about 0.482. Its dark one carries the dark
 * canvas colour and goes 25 % towards white, from 0.792 to about 0.844.
 */
const GIVEN: Record<BuiltInThemeId, { label: string; light: Hues; dark: Hues }> = {
  signal: {
    label: 'Ondrelle Original',
    light: {
      canvas: [0.982446, 0.010114, 325.653],
      accent: [0.591646, 0.217985, 0.584],
      action: [0.591646, 0.217985, 0.584],
    },
    dark: {
      canvas: [0.22813, 0.020366, 307.469],
      accent: '#f09bb8',
      action: '#f09bb8',
      onAction: '#291d29',
      actionHover: '#ffb2cc',
    },
  },
  canopy: {
    label: 'Canopy',
    light: {
      canvas: [0.972369, 0.005497, 157.15],
      accent: [0.523295, 0.112292, 158.089],
      action: [0.535028, 0.106403, 77.549],
    },
    dark: {
      canvas: [0.260865, 0.02152, 162.75],
      accent: [0.78, 0.112292, 158.089],
      action: [0.791603, 0.129713, 83.299],
    },
  },
  current: {
    label: 'Current',
    light: {
      canvas: [0.974199, 0.002856, 241.597],
      accent: [0.536684, 0.120219, 247.01],
      action: [0.493961, 0.08175, 201.584],
    },
    dark: {
      canvas: [0.242641, 0.024125, 250.573],
      accent: [0.78, 0.12, 247.01],
      action: [0.793363, 0.105022, 199.893],
    },
  },
  hearth: {
    label: 'Hearth',
    light: {
      canvas: [0.976527, 0.002685, 60.725],
      accent: [0.552831, 0.129438, 44.656],
      action: [0.49, 0.1, 135],
    },
    dark: { canvas: [0.245899, 0.019144, 42.044], accent: [0.78, 0.12, 44.656], action: [0.78, 0.11, 135] },
  },
  orchid: {
    label: 'Orchid',
    light: {
      canvas: [0.976531, 0.003855, 303.226],
      accent: [0.525348, 0.15373, 294.176],
      action: [0.516084, 0.185229, 340.776],
    },
    dark: {
      canvas: [0.225975, 0.031062, 293.741],
      accent: [0.78, 0.12, 294.176],
      action: [0.789904, 0.130063, 337.621],
    },
  },
};

export const BUILT_IN_THEMES: readonly ThemeDefinition[] = BUILT_IN_THEME_IDS.map((id) => ({
  id,
  label: GIVEN[id].label,
  appearance: 'light',
  colors: makePalette('light', { ...LIGHT, ...GIVEN[id].light }),
  variants: { dark: makePalette('dark', { ...DARK, ...GIVEN[id].dark }) },
  sidebarArtwork: true,
}));
