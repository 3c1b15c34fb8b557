/*
 * Checks when the sidebar is wide and when it is slim, depending on window width, page and stored
 * layout. `wide` and `slim` are the same landmark, told apart by the button it holds: one to close
 * it, or one to show it. The layout outlives a mounted page and is kept in `localStorage`, so
 * `beforeEach` sets it back before a test makes its own changes. Tests that switch automatic
 * folding off do so before mounting.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

const toggle = page.getByRole('button', { name: 'Show or hide the sidebar' });
const sidebar = page.getByRole('complementary', { name: 'Ondrelle' });
const wide = sidebar.filter({ has: page.getByRole('button', { name: 'Close' }) });
const slim = sidebar.filter({ has: toggle });
/**
 * `$` catches each address that has no page of its own, such as `/nowhere` below.
 */
const pages = { '/dub': () => 'Dubbing', '/stories': () => 'Stories', $: () => 'Nothing here' };

beforeEach(() => setWorkspace({ libraryOpen: true, expandedLibraryContext: null, autoCollapseSidebar: true }));

test('opened by hand, the navigation stays open on that page and at that width only', async () => {
  const { router } = await showStudio({ pages });
  await expect.element(slim).toBeVisible();
  await toggle.click();
  await expect.element(wide).toBeVisible();
  // One pixel decides: slim at 1200, wide again at 1201. Nothing is pressed in between, so the
  // opening by hand was not forgotten.
  await page.viewport(1200, 820);
  await expect.element(slim).toBeVisible();
  await page.viewport(1201, 820);
  await expect.element(wide).toBeVisible();
  // Opening by hand counted for the page before, not for this one. At the same width `/nowhere` is
  // wide without being asked.
  await router.navigate({ to: '/stories' });
  await expect.element(slim).toBeVisible();
  await router.navigate({ to: '/nowhere' });
  await expect.element(wide).toBeVisible();
});

test('it never folds by itself when that is switched off, and once closed stays closed everywhere', async () => {
  setWorkspace({ autoCollapseSidebar: false });
  const { router } = await showStudio({ pages, width: 960 });
  await expect.element(wide).toBeVisible();
  await wide.getByRole('button', { name: 'Close' }).click();
  await router.navigate({ to: '/nowhere' });
  // Even a wide window does not bring it back, since closing by hand is stored as `libraryOpen:
  // false`.
  await page.viewport(1600, 820);
  await expect.element(slim).toBeVisible();
  expect(JSON.parse(localStorage.getItem('ondrelle.workspace-layout')!)).toMatchObject({ libraryOpen: false });
});

test('on a Mac the settings stand before the device: beside it, or above it where there is no room', async () => {
  setWorkspace({ autoCollapseSidebar: false });
  bridgeDouble({ app: { platform: 'darwin' } as never });
  // Runs even when an expectation fails, so the platform does not reach later tests.
  onTestFinished(() => void vi.unstubAllGlobals());
  await showStudio({ pages });
  const placeOf = async (name: string, role: 'link' | 'button') =>
    (await sidebar.getByRole(role, { name }).findElement()).getBoundingClientRect();
  const places = async () => [await placeOf('Settings', 'link'), await placeOf('Local:', 'button')] as const;
  const [settings, device] = await places();
  // Side by side means that the right edge of the one is not past the left edge of the other. In
  // the slim form the same is asked of bottom and top. Touching edges are allowed.
  expect(settings.right).toBeLessThanOrEqual(device.left);
  await wide.getByRole('button', { name: 'Close' }).click();
  await expect.element(slim).toBeVisible();
  const [above, below] = await places();
  expect(above.bottom).toBeLessThanOrEqual(below.top);
});

test('its edge moves by the arrow keys, and selects nothing; the width is kept', async () => {
  setWorkspace({ autoCollapseSidebar: false });
  const { unmount } = await showStudio({ pages });
  const edge = page.getByRole('separator', { name: 'Ondrelle' });
  // A selection around it would be dragged in its place.
  await edge.dblClick();
  // "None" and "Caret" both pass, as neither holds any selected text.
  expect(getSelection()?.type).not.toBe('Range');
  (await edge.findElement()).focus();
  await userEvent.keyboard('{ArrowRight}');
  // Polled because the width may take a moment to follow the key. The value is exact, so a change
  // of the starting width or of the step shows here. Mounting afresh then has to give the same
  // width.
  await expect.poll(() => wide.element().getBoundingClientRect().width).toBe(236);
  await unmount();
  await showStudio({ pages });
  await expect.poll(() => wide.element().getBoundingClientRect().width).toBe(236);
});

test('in a window as narrow as a phone the library opens only when asked for, and elsewhere stays as it was', async () => {
  await showStudio({ pages: { '/clone': () => 'Cloning' }, width: 390 });
  const library = page.getByRole('complementary', { name: 'Voice' });
  // `expanded: false` picks the folded strip, so the locator finds nothing while the library is
  // open.
  const strip = library.getByRole('button', { name: 'Voice', expanded: false });
  const fold = library.getByRole('button', { name: 'Collapse' });
  await strip.click();
  await fold.click();
  await expect.element(strip).toBeVisible();
  // The library was last folded by hand in the narrow window, yet it is open here: what is done at
  // 390 leaves the state for wide windows alone.
  await page.viewport(1280, 820);
  await expect.element(fold).toBeVisible();
});
