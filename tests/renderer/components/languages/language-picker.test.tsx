/*
 * Drives the language picker mostly by keyboard and checks what is listed, what is stored and what
 * is explained. A picker without a value of its own writes to the clone settings store, and the
 * tests read the choice back from there; with a value and a change handler the parent decides.
 * Languages chosen earlier come back as recent ones, so storage and setting are reset before each
 * test. Listed names are compared by their aria-label, which can differ from the option's own
 * name.
 */
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { setAppLanguage, tr } from '#page/i18n/index.ts';
import { cloneSettingsStore, setCloneSetting } from '#page/lib/clone-settings.ts';

const NAMES = [
  'Auto',
  'Chinese',
  'English',
  'French',
  'German',
  'Portuguese (Brazil)',
  'Portuguese (Portugal)',
  'Thai',
];

/**
 * The name is translated once, when the module loads. After a change of the app language this
 * locator would no longer fit, so the right-to-left test finds its button by position.
 */
const trigger = page.getByRole('button', { name: tr('clone.language') });
const search = page.getByRole('combobox');
const shown = () =>
  page
    .getByRole('option')
    .elements()
    .map((option) => option.getAttribute('aria-label'));

// Recent languages left by one test would change the order of the list in the next, so storage is
// emptied as well as the setting.
beforeEach(async () => {
  localStorage.clear();
  setCloneSetting('language', 'Auto');
  await page.viewport(960, 640);
});

test('the keyboard alone finds, chooses and remembers languages', async () => {
  await render(<LanguagePicker options={NAMES} />);
  // The three queries find a language in different ways: by a part of its name, by another name
  // for it, and by its name in the language itself.
  for (const [query, name] of [
    ['bra', 'Portuguese (Brazil)'],
    ['mandarin', 'Chinese'],
    ['deutsch', 'German'],
  ] as const) {
    (await trigger.findElement()).focus();
    await userEvent.keyboard('{ArrowDown}');
    await expect.element(search).toHaveFocus();
    await userEvent.keyboard(`${query}{Enter}`);
    await expect.element(trigger).toHaveFocus();
    expect(cloneSettingsStore.getState().language).toBe(name);
  }
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByText(tr('languagePicker.recent'))).toBeVisible();
  // Recent choices follow the automatic entry with the newest first, so the order is the reverse
  // of the loop above. The Brazilian option is listed under its display name.
  await expect
    .poll(() => shown().slice(0, 4))
    .toEqual([tr('languagePicker.auto'), 'German', 'Chinese', 'Brazilian Portuguese']);

  // One step up from the current choice stands the automatic one, which is never among the recent ones.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{Enter}');
  await expect.element(trigger).toHaveFocus();
  expect(cloneSettingsStore.getState().language).toBe('Auto');
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(search).toHaveFocus();
  // Choosing the automatic entry did not add it to the recent ones: German still comes directly
  // after it.
  await expect.poll(() => shown().slice(0, 2)).toEqual([tr('languagePicker.auto'), 'German']);
  await userEvent.keyboard('xyz');
  await expect.element(page.getByText(tr('clone.no_language_match', { query: 'xyz' }))).toBeVisible();
  // With no match Enter has nothing to choose, so Escape closes the picker and the setting stays
  // as it was.
  await userEvent.keyboard('{Enter}{Escape}');
  await expect.element(trigger).toHaveFocus();
  expect(cloneSettingsStore.getState().language).toBe('Auto');
});

test('what the engine cannot speak stays out of the way, is greyed when found and cannot be chosen', async () => {
  await render(<LanguagePicker options={NAMES} supportedOptions={['en', 'fr']} modelLabel="Model X" />);
  await trigger.click();
  // Three of the eight can be used: Auto, English and French. Auto counts as usable although it is
  // not in supportedOptions.
  await expect.element(page.getByText(tr('languagePicker.results', { enabled: 3, total: 8 }))).toBeVisible();
  await expect.poll(shown).toEqual([tr('languagePicker.auto'), 'English', 'French', tr('languagePicker.showAll')]);
  // The row that shows the rest is an option like the others: from Auto, three steps pass English
  // and French and reach it.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{Enter}');
  await expect.element(page.getByRole('option', { name: tr('languagePicker.hideUnsupported') })).toBeVisible();
  // Eight languages and the row that hides the unsupported ones again make nine.
  await expect.poll(shown).toHaveLength(9);

  await userEvent.keyboard('thai');
  await expect.element(page.getByRole('option', { name: 'Thai' })).toBeDisabled();
  await expect.element(page.getByText(tr('languagePicker.unsupportedBy', { model: 'Model X' })).last()).toBeVisible();
  await userEvent.keyboard('{Enter}');
  expect(cloneSettingsStore.getState().language).toBe('Auto');
});

test('a choice that the engine lacks or speaks in another way is explained', async () => {
  // The first picker is disabled by its own change handler, so a choice shuts it while its list is
  // still open. Its value is written in lower case and must still find the option.
  function Engine() {
    const [disabled, setDisabled] = useState(false);
    return (
      <>
        <LanguagePicker
          options={NAMES}
          value="portuguese (portugal)"
          onValueChange={() => setDisabled(true)}
          modelLabel="Model X"
          renderedDialects={['pt-BR']}
          disabled={disabled}
        />
        <LanguagePicker options={NAMES} value="Thai" supportedOptions={['en']} ariaLabel="Target" />
      </>
    );
  }
  await render(<Engine />);
  // Thai is not among the supported options, so the closed button already has to tell the user to
  // choose another.
  await expect
    .element(page.getByRole('button', { name: 'Target' }))
    .toHaveAccessibleDescription(tr('languagePicker.chooseSupported'));
  await trigger.click();
  await expect
    .element(page.getByText(tr('languagePicker.dialectUsed', { model: 'Model X', variant: 'Brazilian Portuguese' })))
    .toBeVisible();
  await expect
    .element(page.getByRole('option', { name: 'European Portuguese' }))
    .toHaveAttribute('aria-selected', 'true');
  await userEvent.keyboard('english{Enter}');
  await expect.element(trigger).toBeDisabled();
  // The search field must go too; an open list on a disabled picker could still be used.
  await expect.element(search).not.toBeInTheDocument();
});

test('in a language that is written from right to left the sideways keys turn round', async () => {
  await setAppLanguage('ar');
  // The active option is recognised by the end of its id, which holds the English name even while
  // the labels are in Arabic.
  const active = () => document.querySelector('[role=option][data-active]')?.id;
  const ends = (name: string) => expect.poll(active).toMatch(new RegExp(`-${name}$`));
  await render(<LanguagePicker options={NAMES} value="French" />);
  await page.getByRole('button').first().click();
  await ends('French');
  // Right now means back: French gives way to English, the entry before it. Two steps left then go
  // forward again, over French to German.
  await userEvent.keyboard('{Alt>}{ArrowRight}{/Alt}');
  await ends('English');
  await userEvent.keyboard('{Alt>}{ArrowLeft}{ArrowLeft}{/Alt}');
  await ends('German');
  // The language belongs to the whole app, not to this render, so it is set back for whatever runs
  // next.
  await setAppLanguage('en');
});
