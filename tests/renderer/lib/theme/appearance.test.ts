/*
 * Checks how the stored appearance is read, changed and put on the page. Changes go through
 * `updateAppearance` or `stepAppearanceScale`, and the hook, the root element and `localStorage`
 * are then compared. The state outlives each test, so the later ones build on the scale left at
 * 100.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import {
  APPEARANCE_KEY,
  parseAppearance,
  stepAppearanceScale,
  updateAppearance,
  useAppearance,
  type Appearance,
} from '#page/lib/theme/appearance.ts';

const root = document.documentElement;

// Each field is judged by itself and falls back to its default: 115 is no step, "no" is no boolean
// and 'serif' no known font. Text that is no JSON, or JSON null, gives all defaults.
test.each([
  [null, { font: 'inter', glass: true, scale: 100 }],
  ['{"scale":115,"glass":"no","font":"serif"}', { font: 'inter', glass: true, scale: 100 }],
  ['{"scale":125,"glass":false,"font":"system"}', { font: 'system', glass: false, scale: 125 }],
  ['null', { font: 'inter', glass: true, scale: 100 }],
  ['{', { font: 'inter', glass: true, scale: 100 }],
])('stored appearance %s', (raw, expected) => {
  expect(parseAppearance(raw)).toEqual(expected);
});

test('the scale goes step by step, stops at its ends and grows the whole page', async () => {
  const { result, act } = await renderHook(() => useAppearance());
  // A repeated step shows that the scale stays at its end, and 0 leads back to 100. At 110 the
  // root's font size is 16 * 110 / 100 = 17.6px.
  const steps: [direction: -1 | 0 | 1, scale: number][] = [
    [1, 110],
    [1, 125],
    [1, 125],
    [0, 100],
    [-1, 90],
    [-1, 90],
  ];
  for (const [direction, scale] of steps) {
    await act(() => stepAppearanceScale(direction));
    expect(result.current.scale).toBe(scale);
    expect(getComputedStyle(root).fontSize).toBe(`${(16 * scale) / 100}px`);
  }
  // A scale that is no step gives the default 100, not the 90 that was set before.
  await act(() => updateAppearance({ scale: 115 as Appearance['scale'] }));
  expect(result.current.scale).toBe(100);
});

test('font and panels are applied and kept, and follow other windows', async () => {
  const { result, act } = await renderHook(() => useAppearance());
  await act(() => updateAppearance({ glass: false, font: 'system' }));
  expect(root.dataset['glass']).toBe('false');
  expect(getComputedStyle(document.body).fontFamily).not.toContain('Inter');
  expect(JSON.parse(localStorage.getItem(APPEARANCE_KEY)!)).toEqual({ font: 'system', glass: false, scale: 100 });

  localStorage.setItem(APPEARANCE_KEY, '{"scale":90}');
  // Browsers send this event only to the other windows, so the test has to send it itself. Fields
  // missing from the new value go back to their defaults and don't keep 'system' and false.
  await act(() => window.dispatchEvent(new StorageEvent('storage', { key: APPEARANCE_KEY })));
  expect(result.current).toMatchObject({ font: 'inter', glass: true, scale: 90 });
  expect(root.dataset['glass']).toBe('true');
});
