/*
 * Puts every palette on the page in both modes, measures the contrast of the colour pairs that are
 * used together and compares those that fall short with a list of exceptions. Each pair names the
 * front colour first, then its ground and, where there is one, a tint laid over that ground.
 * Custom properties are measured as the page resolves them, so the theme has to be set before each
 * round.
 */
import { expect, test } from 'vitest';
import { AVAILABLE_PALETTES } from '#page/lib/theme/preferences.ts';
import { updateTheme } from '#page/lib/theme/theme.ts';
import { contrast } from '#tests/support/page/colour.ts';

/**
 * The order matters: muted text is only held against the first five, up to '--muted', and not
 * against '--secondary' and '--accent'.
 */
const grounds = ['--background', '--card', '--popover', '--sidebar', '--muted', '--secondary', '--accent'];
/**
 * The share of red comes from '--danger', so the tint can differ between themes.
 */
const danger = 'color-mix(in oklab, var(--destructive) var(--danger), transparent)';

/** Words and what they stand on: 4.5 to 1. */
const words: [string, ...string[]][] = [
  ...grounds.map((ground): [string, string] => ['--foreground', ground]),
  ...grounds.slice(0, 5).map((ground): [string, string] => ['--muted-foreground', ground]),
  ['--sidebar-foreground', '--sidebar-row-selected'],
  ['--sidebar-muted-foreground', '--sidebar'],
  ['--placeholder', '--card'],
  ['--secondary-label', '--background'],
  ['--primary-foreground', '--primary'],
  ['--primary-foreground', 'color-mix(in oklab, var(--primary) 90%, black)'],
  ['--primary-foreground', '--message-action-hover'],
  ['--primary-ink', '--background'],
  ['--primary-ink', '--card'],
  ['--destructive-foreground', '--background'],
  ['--destructive-foreground', '--error-surface'],
  ['--destructive-foreground', '--background', danger],
  ['--warning-foreground', '--background'],
  ['--warning-foreground', '--warning-surface'],
  ['--update-foreground', '--update-surface'],
  ['--message-foreground', '--message-surface'],
  ['--code-foreground', '--code-background'],
  ['--terminal-foreground', '--terminal-background'],
  ['--toolbar-control-foreground', '--toolbar-control-hover'],
  ['--background', '--foreground'],
];

/** Fills, rings, dots, icons and the lines round controls: 3 to 1. */
const controls: [string, string][] = [
  ...['--primary', '--ring', '--destructive', '--success', '--icon-muted'].map((fill): [string, string] => [
    fill,
    '--background',
  ]),
  ...['--background', '--card', '--popover'].map((ground): [string, string] => ['--outline', ground]),
  ['--ring', '--card'],
  ['--ring', '--popover'],
  ['--icon-muted', '--sidebar'],
];

/** Colours that are given and stay as they are, though they fall short. */
const given = [
  'heritage light: --muted-foreground on --sidebar 4.19',
  'heritage light: --muted-foreground on --muted 3.99',
  'heritage light: --sidebar-muted-foreground on --sidebar 4.19',
  'heritage dark: --primary-foreground on --message-action-hover 3.87',
  'heritage dark: --destructive-foreground on --error-surface 4.18',
  'heritage dark: --destructive-foreground on --background tinted 3.80',
  'heritage dark: --update-foreground on --update-surface 4.41',
];

test('every palette can be read, but for the colours excepted by name', () => {
  // Collects all shortfalls before anything is compared, so one failure shows the whole list and
  // not just its first entry.
  const short = [];
  for (const mode of ['light', 'dark'] as const) {
    for (const id of ['default', ...AVAILABLE_PALETTES.map((palette) => palette.id)]) {
      // The computed key sets the palette for the mode just chosen, as in { mode: 'dark', dark:
      // 'heritage' }. The palette of the other mode has no effect on the page meanwhile.
      updateTheme({ mode, [mode]: id });
      for (const [least, pairs] of [
        [4.5, words],
        [3, controls],
      ] as const) {
        for (const [front, ...ground] of pairs) {
          const ratio = contrast(front, ...ground);
          // The unrounded ratio decides: 4.497 is too little for words although it would be listed
          // as 4.50.
          if (ratio < least)
            short.push(`${id} ${mode}: ${front} on ${ground[0]}${ground[1] ? ' tinted' : ''} ${ratio.toFixed(2)}`);
        }
      }
    }
  }
  // Compares text and order, light before dark and words before controls. A colour that gets
  // better fails here just like one that gets worse, so its entry has to be changed or taken out
  // with it.
  expect(short).toEqual(given);
});
