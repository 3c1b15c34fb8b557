/*
 * Follows a theme from stored text to the colours on the page. Preferences are parsed and resolved
 * to a mode and a palette, and `updateTheme` writes the result to the root element, where the
 * tests read it back. Others check the palettes themselves, without the page. The theme is state
 * shared by the whole module, so each test starts by setting it back.
 */
import { beforeEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { BUILT_IN_THEMES } from '#page/lib/theme/built-in.ts';
import { makePalette } from '#page/lib/theme/palette.ts';
import { paletteColors, parseThemePreferences, resolveTheme } from '#page/lib/theme/preferences.ts';
import { colorVariable, THEME_COLOR_ROLES } from '#page/lib/theme/roles.ts';
import { THEME_KEY, updateTheme, useTheme } from '#page/lib/theme/theme.ts';
import { seen } from '#tests/support/page/colour.ts';

const root = document.documentElement;

beforeEach(() => updateTheme({ mode: 'dark', light: 'default', dark: 'default' }));

// The older value counts only where nothing is stored: beside a stored 'system' its 'light' is
// ignored. 'grove' is read as 'canopy' and 'ondrelle-classic' as 'heritage'. 'constructor' is a
// name that every plain object inherits, so it must not pass for a palette.
test.each([
  [null, null, { mode: 'dark', light: 'default', dark: 'default' }],
  [null, 'light', { mode: 'light', light: 'default', dark: 'default' }],
  ['{"mode":"system","dark":"grove"}', 'light', { mode: 'system', light: 'default', dark: 'canopy' }],
  [
    '{"mode":"neon","light":"ondrelle-classic","dark":"constructor"}',
    null,
    { mode: 'dark', light: 'heritage', dark: 'default' },
  ],
  ['not JSON', null, { mode: 'dark', light: 'default', dark: 'default' }],
  ['null', null, { mode: 'dark', light: 'default', dark: 'default' }],
])('stored preferences %s with the older value %s', (raw, legacy, expected) => {
  expect(parseThemePreferences(raw, legacy)).toEqual(expected);
});

test('the system decides between the two palettes', () => {
  const preferences = { mode: 'system', light: 'hearth', dark: 'orchid' } as const;
  expect(resolveTheme(preferences, true)).toEqual({ theme: 'dark', paletteId: 'orchid' });
  expect(resolveTheme(preferences, false)).toEqual({ theme: 'light', paletteId: 'hearth' });
});

test('every palette has every colour for both appearances, and its equal ones are equal', () => {
  for (const { id } of BUILT_IN_THEMES) {
    for (const appearance of ['light', 'dark'] as const) {
      const colors = paletteColors(id, appearance)!;
      // The browser itself judges whether a value is a colour, so a missing or misspelt one fails
      // too. The message names the palette and the role.
      for (const role of THEME_COLOR_ROLES) expect(CSS.supports('color', colors[role]), `${id} ${role}`).toBe(true);
      // These roles have no colour of their own but repeat another, so changing one side alone
      // breaks the palette.
      expect(colors).toMatchObject({
        chrome: colors.canvas,
        toolbar: colors.canvas,
        terminalBackground: colors.canvas,
        toolbarForeground: colors.text,
        terminalForeground: colors.text,
        secondaryLabel: colors.textMuted,
        focus: colors.accent,
        messageActionForeground: colors.accentForeground,
      });
    }
  }
});

// The stylesheet and `makePalette` must agree. A few given colours are put into the function, and
// what it derives is held against the page's own tokens, so a change to either side needs the same
// change to the other.
test('the built-in look is what the palettes are made by', () => {
  const given = {
    light: { canvas: '#fdfdfd', text: '#27272a', accent: '#2449df' },
    dark: { canvas: '#0a0a0a', text: '#f5f5f5', accent: '#3268ef' },
  } as const;
  const error = { light: [0.637823, 0.237287, 25.436], dark: [0.655108, 0.221148, 23.473] } as const;
  // Maps the page's custom properties to the roles of a made palette. Their names differ: the
  // token `accent` is the role `accentSurface`, not the `accent` passed in.
  const tokens = {
    card: 'surface',
    popover: 'surfaceOverlay',
    border: 'border',
    input: 'input',
    secondary: 'secondary',
    muted: 'muted',
    'muted-foreground': 'mutedForeground',
    placeholder: 'placeholder',
    accent: 'accentSurface',
    sidebar: 'sidebar',
    'destructive-foreground': 'errorForeground',
    'error-surface': 'errorSurface',
    'warning-surface': 'warningSurface',
    'message-surface': 'messageSurface',
    'message-action-hover': 'messageActionHover',
    'terminal-selection-background': 'terminalSelection',
  } as const;
  for (const mode of ['light', 'dark'] as const) {
    updateTheme({ mode });
    const { accent, ...rest } = given[mode];
    const made = makePalette(mode, { ...rest, accent, action: accent, error: error[mode], onAction: '#ffffff' });
    for (const [token, role] of Object.entries(tokens)) {
      const [one, other] = [seen(`--${token}`), seen(made[role])];
      // The largest difference of any one channel counts, not their sum. Colours that are 1 apart
      // in every channel still pass, which leaves room for rounding, but 2 in a single one fails.
      const apart = Math.max(...one.map((value, at) => Math.abs(value - other[at]!)));
      expect(apart, `${mode} ${token}: ${one.join()} against ${other.join()}`).toBeLessThanOrEqual(1);
    }
  }
});

test('a palette is written to the page and taken away again', () => {
  updateTheme({ dark: 'signal' });
  expect(root.dataset['themeId']).toBe('signal');
  expect(getComputedStyle(root).getPropertyValue('--primary')).toBe('#f09bb8');
  // The light palette is still 'default', which lives in the stylesheet. The id and all inline
  // colours of 'signal' must go, or they would go on covering it.
  updateTheme({ mode: 'light' });
  expect(root.classList.contains('dark')).toBe(false);
  expect(root.dataset['themeId']).toBeUndefined();
  // Lists the roles that still have an inline value, so a failure names what was left behind.
  expect(THEME_COLOR_ROLES.filter((role) => root.style.getPropertyValue(colorVariable(role)))).toEqual([]);
});

test('what another window chooses shows here, also when it empties the storage', async () => {
  const { result, act } = await renderHook(() => useTheme());
  localStorage.setItem(THEME_KEY, '{"mode":"light","light":"current"}');
  // A window gets no storage event for its own writes, so the test sends the one that another
  // window's change would cause.
  await act(() => window.dispatchEvent(new StorageEvent('storage', { key: THEME_KEY })));
  expect(result.current).toMatchObject({ theme: 'light', paletteId: 'current' });
  expect(root.dataset['themeId']).toBe('current');
  localStorage.clear();
  // `localStorage.clear()` is reported with the key null instead of a name. A listener that only
  // compared the key with THEME_KEY would miss it and stay light.
  await act(() => window.dispatchEvent(new StorageEvent('storage', { key: null })));
  expect(result.current).toMatchObject({ theme: 'dark', paletteId: 'default' });
});
