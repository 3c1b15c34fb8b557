/** Every colour that a palette gives, in the order in which they are written to the page. */
export const THEME_COLOR_ROLES = [
  'canvas',
  'chrome',
  'toolbar',
  'toolbarForeground',
  'toolbarBorder',
  'toolbarControl',
  'toolbarControlForeground',
  'toolbarControlHover',
  'surface',
  'surfaceRaised',
  'surfaceOverlay',
  'text',
  'textMuted',
  'border',
  'input',
  'focus',
  'accent',
  'accentForeground',
  'secondary',
  'secondaryForeground',
  'muted',
  'mutedForeground',
  'placeholder',
  'secondaryLabel',
  'iconMuted',
  'error',
  'errorForeground',
  'errorSurface',
  'warning',
  'warningForeground',
  'warningSurface',
  'update',
  'updateForeground',
  'updateSurface',
  'accentSurface',
  'accentSurfaceForeground',
  'messageSurface',
  'messageForeground',
  'messageAction',
  'messageActionForeground',
  'messageActionHover',
  'codeBackground',
  'codeForeground',
  'sidebar',
  'sidebarForeground',
  'sidebarMutedForeground',
  'sidebarControlSurface',
  'sidebarRowHover',
  'sidebarRowActive',
  'sidebarRowSelected',
  'sidebarBorder',
  'terminalBackground',
  'terminalForeground',
  'terminalCursor',
  'terminalSelection',
  'terminalScrollbar',
  'terminalScrollbarHover',
] as const;

export type ThemeColorRole = (typeof THEME_COLOR_ROLES)[number];
export type ThemeColors = Readonly<Record<ThemeColorRole, string>>;
export type ThemeAppearance = 'light' | 'dark';

/** One colour theme: `colors` for its own appearance, `variants` for the other. */
export type ThemeDefinition = {
  id: string;
  /** A name, shown as it is in every language. */
  label: string;
  appearance: ThemeAppearance;
  colors: ThemeColors;
  variants?: Partial<Record<ThemeAppearance, ThemeColors>>;
  sidebarArtwork: boolean;
};

/** The style property on the document's root that carries a role. */
export function colorVariable(role: ThemeColorRole): string {
  if (role === 'terminalSelection') return '--app-theme-terminal-selection-background';
  return `--app-theme-${role.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`)}`;
}
