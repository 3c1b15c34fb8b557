/*
 * Shows the page of controls and lets axe examine it, first at rest in two languages and themes,
 * then with popups open. The tests share `faults`, which waits for running animations, runs the
 * checker and keeps only serious and critical findings, so an empty list is a pass. The popup
 * tests put the focus on a control and go on by keyboard, which also lets them check where the
 * focus is after Escape.
 */
import axe from 'axe-core';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitPage } from '#page/app/kit/kit-page.tsx';
import { setAppLanguage } from '#page/i18n/index.ts';
import { updateTheme } from '#page/lib/theme/theme.ts';

/**
 * Exact, because a name such as "Menu" or "Dialog" would otherwise match any longer name that
 * contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

/** What a checker finds serious on the page as it is now. */
async function faults() {
  // Half-faded words would count as too pale. Spinners never end.
  const passing = document.getAnimations().filter((one) => one.effect?.getComputedTiming().endTime !== Infinity);
  // `finished` rejects when an animation is cancelled. `allSettled` takes that as an end too,
  // where `Promise.all` would fail the test.
  await Promise.allSettled(passing.map((one) => one.finished));
  const { violations } = await axe.run(
    // The toolkit's guards at the ends of a popup pass the focus on as soon as they get it.
    { exclude: ['[data-base-ui-focus-guard]'] },
    {
      resultTypes: ['violations'],
      // A control that shows its value is named by its label; the value follows as its description.
      rules: { 'label-content-name-mismatch': { enabled: false } },
    },
  );
  // One entry for each element, not for each rule: a rule broken in three places gives three
  // lines, each with the start of the markup concerned.
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html.slice(0, 120)}`));
}

beforeEach(async () => {
  // Only what is in sight is checked.
  await page.viewport(1280, 9000);
  // A document without a title is itself a finding of the checker.
  document.title = 'Controls';
});

// Two rows meet both directions and both modes, though not every combination of them.
test.each([
  ['en', 'ltr', 'dark'],
  ['ar', 'rtl', 'light'],
] as const)('nothing serious is found in %s, %s, %s', async (language, direction, mode) => {
  await setAppLanguage(language);
  updateTheme({ mode });
  await render(<KitPage />);
  expect(document.documentElement.dir).toBe(direction);
  expect(await faults()).toEqual([]);
  // The tests below look for controls by their English names.
  await setAppLanguage('en');
});

test.each([
  ['Popover', 'dialog', '{Enter}'],
  ['Menu', 'menu', '{ArrowDown}'],
  ['Dialog', 'dialog', '{Enter}'],
  ['Question', 'dialog', '{Enter}'],
  ['Command list', 'dialog', '{Enter}'],
  ['Voice, of ten thousand: Ines 3', 'listbox', '{Enter}'],
  ['Any language: Auto', 'dialog', '{ArrowDown}'],
  ['Refuse work for its terms', 'dialog', '{Enter}'],
  ['Accept licence to use', 'dialog', '{Enter}'],
  ['Accept licence: Pocket', 'dialog', '{Enter}'],
])('%s opens and closes by keyboard, gives the focus back and has no serious fault', async (name, role, key) => {
  await render(<KitPage />);
  (await button(name).findElement()).focus();
  await userEvent.keyboard(key);
  // Only the list box is asked for by name. Dialogs and the menu are found by role alone, so no
  // second one may be open.
  const floating = page.getByRole(role, role === 'listbox' ? { name: 'Voice, of ten thousand' } : {});
  await expect.element(floating).toBeVisible();
  // Being visible is not yet having the focus. Until it has moved inside, Escape would go to the
  // control that opened the popup.
  await expect.poll(() => document.activeElement?.closest('[data-slot$="content"], [data-slot$="menu"]')).toBeTruthy();
  expect(await faults()).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.element(floating).not.toBeInTheDocument();
  await expect.element(button(name)).toHaveFocus();
});

test('a select and a menu are used by keyboard alone', async () => {
  await render(<KitPage />);
  const engine = page.getByRole('combobox', { name: 'Engine', exact: true });
  (await engine.findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('option', { name: 'Fast' })).toBeVisible();
  expect(await faults()).toEqual([]);
  // Typed letters move the focus to the option that begins with them, and Enter then takes it.
  await userEvent.keyboard('fast');
  await expect.element(page.getByRole('option', { name: 'Fast' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(engine).toHaveTextContent('Fast');
  await expect.element(engine).toHaveFocus();

  (await button('Menu').findElement()).focus();
  const format = page.getByRole('menuitemradio', { name: 'MP3' });
  await userEvent.keyboard('{Enter}');
  // The letters typed next must reach the menu, not the button that opened it.
  await expect.poll(() => document.activeElement?.closest('[role=menu]')).toBeTruthy();
  await userEvent.keyboard('mp');
  await expect.element(format).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(format).toBeChecked();
  // Choosing a format leaves the menu open, so it takes Escape to close it and bring the focus
  // back.
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Menu')).toHaveFocus();
});
