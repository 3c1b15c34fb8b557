/*
 * Spreads a small set of fixed colours over all the roles of a theme, once for dark and once for
 * light. Unlike the built-in themes, nothing is mixed or computed here: each string reaches its
 * roles exactly as written. Dark is the main appearance and light the variant, the reverse of the
 * built-in themes, so colours should be looked up by appearance and not taken from `colors`
 * directly.
 */
import type { ThemeColors, ThemeDefinition } from './roles.ts';

/**
 * Most of these names are groups, not single roles. Beware of `muted`: here it is the colour of
 * quiet words, whereas the role `muted` is a background and takes `hover`. In the dark look
 * '#b8a5c3' therefore goes to `textMuted`, and '#403049' to the role `muted`.
 */
type Base = Record<'canvas' | 'chrome' | 'surface' | 'text' | 'muted' | 'action' | 'border' | 'hover', string>;
/**
 * Picked from the roles themselves, so these can be spread into the result under their own names.
 */
type Own = Pick<
  ThemeColors,
  | 'surfaceRaised'
  | 'surfaceOverlay'
  | 'accentForeground'
  | 'error'
  | 'warning'
  | 'messageActionHover'
  | 'sidebarRowActive'
>;

function heritageColors(base: Base, own: Own): ThemeColors {
  // No key below repeats one of `own`, so the spread's place doesn't matter; a key added below
  // with such a name would override it. Three of the own colours serve a second role as well, at
  // the end of the list.
  return {
    ...own,
    canvas: base.canvas,
    terminalBackground: base.canvas,
    chrome: base.chrome,
    toolbar: base.chrome,
    codeBackground: base.chrome,
    sidebar: base.chrome,
    text: base.text,
    toolbarForeground: base.text,
    toolbarControlForeground: base.text,
    secondaryForeground: base.text,
    accentSurfaceForeground: base.text,
    messageForeground: base.text,
    codeForeground: base.text,
    sidebarForeground: base.text,
    terminalForeground: base.text,
    border: base.border,
    toolbarBorder: base.border,
    input: base.border,
    sidebarBorder: base.border,
    terminalScrollbar: base.border,
    surface: base.surface,
    toolbarControl: base.surface,
    errorSurface: base.surface,
    warningSurface: base.surface,
    messageSurface: base.surface,
    sidebarControlSurface: base.surface,
    sidebarRowSelected: base.surface,
    toolbarControlHover: base.hover,
    secondary: base.hover,
    muted: base.hover,
    updateSurface: base.hover,
    accentSurface: base.hover,
    sidebarRowHover: base.hover,
    terminalSelection: base.hover,
    textMuted: base.muted,
    mutedForeground: base.muted,
    placeholder: base.muted,
    secondaryLabel: base.muted,
    iconMuted: base.muted,
    sidebarMutedForeground: base.muted,
    terminalScrollbarHover: base.muted,
    focus: base.action,
    accent: base.action,
    update: base.action,
    updateForeground: base.action,
    messageAction: base.action,
    terminalCursor: base.action,
    messageActionForeground: own.accentForeground,
    errorForeground: own.error,
    warningForeground: own.warning,
  };
}

/** The look of earlier versions, colour by colour. */
export const HERITAGE_THEME: ThemeDefinition = {
  id: 'heritage',
  label: 'Ondrelle Classic',
  appearance: 'dark',
  colors: heritageColors(
    {
      canvas: '#211c29',
      chrome: '#191420',
      surface: '#302638',
      text: '#eee5f4',
      muted: '#b8a5c3',
      action: '#d3869b',
      border: 'rgb(217 185 237 / 14%)',
      hover: '#403049',
    },
    {
      surfaceRaised: '#382c42',
      surfaceOverlay: '#382c42',
      accentForeground: '#1d2021',
      error: '#fb4934',
      warning: '#fabd2f',
      messageActionHover: '#b16286',
      sidebarRowActive: '#50365c',
    },
  ),
  variants: {
    light: heritageColors(
      {
        canvas: '#faf6fc',
        chrome: '#eee5f2',
        surface: '#fffbff',
        text: '#392c42',
        muted: '#796784',
        action: '#8f3f71',
        border: 'rgb(100 65 125 / 15%)',
        hover: '#eadff0',
      },
      {
        surfaceRaised: '#ffffff',
        surfaceOverlay: '#fffbff',
        accentForeground: '#ffffff',
        error: '#9d0006',
        warning: '#af3a03',
        messageActionHover: '#7b305e',
        sidebarRowActive: '#e5d3ee',
      },
    ),
  },
  sidebarArtwork: true,
};
