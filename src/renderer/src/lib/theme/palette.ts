import { BLACK, fromHex, mix, toCss, WHITE, type Oklch } from './oklch.ts';
import type { ThemeAppearance, ThemeColors } from './roles.ts';

/** A colour as given: its exact text is kept. */
type Given = Oklch | `#${string}`;

export type PaletteAnchors = {
  canvas: Given;
  text: Given;
  accent: Given;
  /** The one filled button, and sound that has played. */
  action: Given;
  error: Given;
  /** Text on the accent and the action; white in light and the canvas in dark when not given. */
  onAction?: Given;
  actionHover?: Given;
};

const read = (colour: Given): Oklch => (typeof colour === 'string' ? fromHex(colour) : colour);
const write = (colour: Given): string => (typeof colour === 'string' ? colour : toCss(colour));

/** All colours of a look, made from a few. Percentages come in pairs: light, dark. */
export function makePalette(appearance: ThemeAppearance, anchors: PaletteAnchors): ThemeColors {
  const dark = appearance === 'dark';
  const { accent, action, error, onAction = dark ? anchors.canvas : '#ffffff' } = anchors;
  const canvas = read(anchors.canvas);
  const [lightness, chroma, hue] = canvas;
  const distance = read(anchors.text)[0] - lightness;

  /** The canvas, its lightness taken some of the way to the text's. */
  const grey = (inLight: number, inDark: number): Oklch =>
    dark
      ? [lightness + (distance * inDark) / 100, chroma, hue]
      : [lightness + (distance * inLight) / 100, chroma * (1 + (3 * inLight) / 100), hue];
  /** Nearer to the eye is lighter. */
  const lift = (inLight: number, inDark: number) => (dark ? grey(0, inDark) : mix(canvas, WHITE, inLight));
  /** A surface that names its kind. */
  const wash = (colour: Given) => toCss(mix(canvas, read(colour), dark ? 16 : 8));
  /** The readable form of a colour, for words. */
  const ink = (colour: Given) => {
    const [l, c, h] = read(colour);
    return toCss(dark ? [Math.max(l, 0.79), Math.min(c, 0.12), h] : [Math.min(l, 0.5), c, h]);
  };

  const ground = write(anchors.canvas);
  const words = write(anchors.text);
  const raised = toCss(lift(100, 9));
  const fill = toCss(grey(4, 9));
  const strong = grey(6, 12);
  const pressed = toCss(grey(9, 15));
  const border = toCss(grey(11, 17));
  const outline = toCss(grey(20, 28));
  const quiet = toCss(grey(64, 64));
  const muted = toCss(grey(70, 70));
  const warning: Oklch = dark ? [0.8, 0.14, 78] : [0.655, 0.14, 62];
  const darkOnAction = read(onAction)[0] < 0.5;

  return {
    canvas: ground,
    chrome: ground,
    toolbar: ground,
    toolbarForeground: words,
    toolbarBorder: border,
    toolbarControl: fill,
    toolbarControlForeground: words,
    toolbarControlHover: pressed,
    surface: toCss(lift(75, 5)),
    surfaceRaised: raised,
    surfaceOverlay: raised,
    text: words,
    textMuted: muted,
    border,
    input: outline,
    focus: write(accent),
    accent: write(accent),
    accentForeground: write(onAction),
    secondary: toCss(strong),
    secondaryForeground: words,
    muted: fill,
    mutedForeground: muted,
    placeholder: quiet,
    secondaryLabel: muted,
    iconMuted: quiet,
    error: write(error),
    errorForeground: ink(error),
    errorSurface: wash(error),
    warning: toCss(warning),
    warningForeground: ink(warning),
    warningSurface: wash(warning),
    update: write(accent),
    updateForeground: ink(accent),
    updateSurface: wash(accent),
    accentSurface: toCss(mix(strong, read(accent), dark ? 6 : 4)),
    accentSurfaceForeground: words,
    messageSurface: wash(action),
    messageForeground: words,
    messageAction: write(action),
    messageActionForeground: write(onAction),
    messageActionHover: anchors.actionHover
      ? write(anchors.actionHover)
      : toCss(mix(read(action), darkOnAction ? WHITE : BLACK, darkOnAction ? 25 : 10)),
    codeBackground: fill,
    codeForeground: words,
    sidebar: toCss(grey(1.2, 4)),
    sidebarForeground: words,
    sidebarMutedForeground: muted,
    sidebarControlSurface: raised,
    sidebarRowHover: fill,
    sidebarRowActive: pressed,
    sidebarRowSelected: toCss(strong),
    sidebarBorder: border,
    terminalBackground: ground,
    terminalForeground: words,
    terminalCursor: write(action),
    terminalSelection: toCss(mix(canvas, read(accent), dark ? 34 : 22)),
    terminalScrollbar: outline,
    terminalScrollbarHover: toCss(grey(36, 42)),
  };
}
