/*
 * Runs choice lists in a browser page and checks them by keyboard, pointer and search. A chip
 * opens its list in a popover and hands the list a close function, so the choosing handler both
 * stores the value and shuts the popover. The searchable voice list is rendered directly and
 * rerendered with other props, to see what an earlier query or a disabled state does to the same
 * instance.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ChipPopover } from '#page/components/chip-popover.tsx';
import { ChoiceList } from '#page/components/ui/choice-list.tsx';
import { SearchableVoiceList } from '#page/components/voices/voice-list.tsx';

/**
 * Two of these names contain a T, Tobias and Tilda. The typed-letter steps and the search that
 * expects two hits both depend on that.
 */
const voices = ['Mara', 'Tobias', 'Ines', 'Amadi', 'Tilda'].map((name) => ({ id: name.toLowerCase(), name }));
const option = (name: string) => page.getByRole('option', { name });

test('a chip opens its choices at the present one; choosing closes them and gives the focus back', async () => {
  function Line() {
    const [voice, setVoice] = useState<string | null>(null);
    const options = [{ id: null, name: 'Main voice' }, ...voices];
    return (
      <ChipPopover
        label="Voice"
        content={(close) => (
          <ChoiceList
            label="Voice"
            options={options}
            value={voice}
            onSelect={(id) => {
              setVoice(id);
              close();
            }}
          />
        )}
      >
        {options.find(({ id }) => id === voice)?.name}
      </ChipPopover>
    );
  }
  await render(<Line />);
  const chip = page.getByRole('button', { name: 'Voice' });
  await chip.click();
  await expect.element(option('Main voice')).toHaveFocus();
  // The arrow moves from Main voice to Mara, so the typed t has to go on to Tobias, the next name
  // with that letter. A second t then moves on to Tilda instead of staying put.
  await userEvent.keyboard('{ArrowDown}t');
  await expect.element(option('Tobias')).toHaveFocus();
  await userEvent.keyboard('t');
  await expect.element(option('Tilda')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(chip).toHaveFocus();
  await expect.element(chip).toHaveTextContent('Tilda');
});

test('a list of voices is searched, is one stop for Tab, and changes nothing while it is disabled', async () => {
  const onSelect = vi.fn();
  const list = (disabled: boolean) => (
    <>
      <SearchableVoiceList label="Voice" voices={voices} value="ines" onSelect={onSelect} disabled={disabled} />
      <button type="button">After</button>
    </>
  );
  const { rerender } = await render(list(false));
  await page.getByRole('searchbox').fill('T');
  expect(page.getByRole('option').elements()).toHaveLength(2);
  await page.getByRole('searchbox').fill('');
  // Filling leaves the focus in the search box, so one Tab must land on the chosen Ines, not on
  // the first voice.
  await userEvent.keyboard('{Tab}');
  await expect.element(option('Ines')).toHaveFocus();
  // Home moves to another option inside the list, and the next Tab must still leave the list as a
  // whole.
  await userEvent.keyboard('{Home}{Tab}');
  await expect.element(page.getByRole('button', { name: 'After' })).toHaveFocus();
  await option('Amadi').click();
  expect(onSelect).toHaveBeenLastCalledWith('amadi');
  await rerender(list(true));
  // Without force the click would wait for an enabled element and time out. The single call
  // counted below is the earlier one for Amadi.
  await option('Mara').click({ force: true });
  expect(onSelect).toHaveBeenCalledOnce();
});

test('voices that are too few to be searched all show, whatever was searched for before', async () => {
  const list = (count: number) => (
    <SearchableVoiceList label="Voice" voices={voices.slice(0, count)} value={null} onSelect={vi.fn()} />
  );
  const { rerender } = await render(list(5));
  await page.getByRole('searchbox').fill('Tilda');
  // Mara does not match the query Tilda, so she shows only if the old query no longer filters the
  // four voices.
  await rerender(list(4));
  await expect.element(option('Mara')).toBeVisible();
});
