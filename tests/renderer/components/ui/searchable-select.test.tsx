/*
 * Works a searchable list by keyboard and pointer and checks the order of its rows, where the
 * focus goes and what is remembered. Recent choices pass through localStorage under one key, which
 * tests both seed and read back, so it is emptied after each. The last cases call the placement
 * function alone, with plain numbers.
 */
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Dialog, DialogContent, DialogTitle } from '#page/components/ui/dialog.tsx';
import { placeMenu } from '#page/components/ui/menu-placement.ts';
import { SearchableSelect, type SearchableSelectProps } from '#page/components/ui/searchable-select.tsx';

type Option = { value: string; label: string; group?: string; groupLabel?: string };

const RECENTS = 'ondrelle.kit-recents.v1';
const trigger = page.getByRole('button', { name: 'Voice' });
const field = page.getByRole('combobox');
const rows = () =>
  page
    .getByRole('option')
    .elements()
    .map((row) => row.textContent);
/**
 * The focus stays in the search field while the arrows move, so the highlighted row is found
 * through the id that the field names as its active descendant.
 */
const highlighted = () =>
  document.getElementById(field.element().getAttribute('aria-activedescendant') ?? '')?.textContent;
const numbered = (count: number) =>
  Array.from({ length: count }, (_, at): Option => ({ value: `v${at}`, label: `Voice ${at}` }));

/**
 * Keeps the chosen value as an owner would; a value passed in counts only as the first one. The
 * caller's props are spread before value and onChange, so they cannot replace the wrapped handler.
 */
function Choice(props: Partial<SearchableSelectProps<Option>>) {
  const [value, setValue] = useState(props.value ?? '');
  return (
    <SearchableSelect
      ariaLabel="Voice"
      options={numbered(20)}
      recentsKey={RECENTS}
      {...props}
      value={value}
      onChange={(next) => {
        setValue(next);
        props.onChange?.(next);
      }}
    />
  );
}

afterEach(() => localStorage.clear());

test('the keyboard opens, searches, chooses and leaves, and focus returns', async () => {
  const onChange = vi.fn();
  const onOpenChange = vi.fn();
  await render(
    <>
      <Choice value="v2" onChange={onChange} onOpenChange={onOpenChange} />
      <button type="button">After</button>
    </>,
  );
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveFocus();
  expect(highlighted()).toBe('Voice 2');
  // Four steps up from Voice 2 end at Voice 0: the highlight stops at the top and does not wrap
  // round.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowUp}{ArrowUp}');
  expect(highlighted()).toBe('Voice 0');
  await userEvent.keyboard('VOICE 1');
  // Case is ignored, and "voice 1" is found in Voice 1 and in Voice 10 to 19, which makes 11.
  expect(rows()).toHaveLength(11);
  // A search highlights its first match, Voice 1, so one step down reaches Voice 10.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(onChange.mock.calls).toEqual([['v10']]);
  await expect.element(trigger).toHaveFocus();
  await expect.element(trigger).toHaveTextContent('Voice 10');
  expect(JSON.parse(localStorage.getItem(RECENTS)!)).toEqual(['v10']);

  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('nothing');
  expect(rows()).toEqual([]);
  // With no rows left, the arrow and Enter have nothing to choose; the single onChange call
  // checked at the end proves it.
  await userEvent.keyboard('{ArrowDown}{Enter}{Escape}');
  await expect.element(trigger).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveFocus();
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'After' })).toHaveFocus();
  expect(onChange).toHaveBeenCalledOnce();
  // A false comes before the first opening. The three pairs after it are closed by a choice, by
  // Escape and by Tab.
  expect(onOpenChange.mock.calls.flat()).toEqual([false, true, false, true, false, true, false]);
});

test('recent choices come first, then popular ones, each once', async () => {
  localStorage.setItem(RECENTS, JSON.stringify(['v9', 'gone', 'v8', 'v7', 'v6', 'v5', 'v4', 'v3']));
  const popular = ['v9', ...Array.from({ length: 10 }, (_, at) => `v${at + 10}`)];
  await render(<Choice popular={popular} isRecentable={(value) => value !== 'v0'} />);
  await trigger.click();
  const numbers = [9, 8, 7, 6, 5, 10, 11, 12, 13, 14, 15, 16];
  // Five recent ones lead: "gone" has no option and is skipped, and v4 and v3 come too late. Seven
  // popular ones follow, without v9, which is already there. The rest keep their own order.
  await expect.poll(rows).toEqual([...numbers, 0, 1, 2, 3, 4, 17, 18, 19].map((at) => `Voice ${at}`));
  await page.getByRole('option', { name: 'Voice 17' }).click();
  // The new choice goes to the front and eight are kept, so v3 falls out. An entry without an
  // option, such as "gone", is kept in storage.
  expect(JSON.parse(localStorage.getItem(RECENTS)!)).toEqual(['v17', 'v9', 'gone', 'v8', 'v7', 'v6', 'v5', 'v4']);
  await trigger.click();
  await page.getByRole('option', { name: 'Voice 0' }).click();
  expect(localStorage.getItem(RECENTS)).not.toContain('"v0"');
});

test('a long list is drawn in part and says so, and groups have their captions', async () => {
  // The groups run A, A, B, A and then A to the end. A caption stands wherever the group changes,
  // hence three, though every group has the same label.
  const options = numbered(250).map((option, at) => ({ ...option, group: 'AABA'[at] ?? 'A', groupLabel: 'Shelf' }));
  await render(<Choice options={options} renderGroupHeaders />);
  await trigger.click();
  await expect.poll(rows).toHaveLength(200);
  await expect.element(page.getByText(/200.*250/)).toBeVisible();
  expect(page.getByText('Shelf').elements()).toHaveLength(3);
  await field.fill('voice');
  expect(rows()).toHaveLength(200);
  expect(page.getByText(/200.*250/).elements()).toHaveLength(0);
});

test('over a dialog it keeps the focus, and Escape closes it alone', async () => {
  await render(
    <Dialog defaultOpen>
      <DialogContent>
        <DialogTitle>Cast</DialogTitle>
        <Choice menuPortal />
      </DialogContent>
    </Dialog>,
  );
  await trigger.click();
  await expect.element(field).toHaveFocus();
  // Only Voice 12 matches, so the option can be pressed without naming it.
  await userEvent.keyboard('voice 12');
  await page.getByRole('option').click();
  await expect.element(trigger).toHaveTextContent('Voice 12');
  await trigger.click();
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(trigger).toHaveFocus();
  await expect.element(page.getByRole('dialog')).toBeVisible();
});

// The menu keeps 4 pixels from its trigger: 130 + 4 = 134 below. Above, bottom is counted from the
// window's lower edge: 600 - 500 + 4 = 104, and a width of 90 grows to 220. At the right edge, 8
// pixels stay free: 1000 - 300 - 8 = 692.
test.each([
  [
    'below its trigger',
    { left: 100, top: 100, bottom: 130, width: 300 },
    { left: 100, width: 300, top: 134, listHeight: 280 },
  ],
  [
    'above, where there is more room',
    { left: 100, top: 500, bottom: 530, width: 90 },
    { left: 100, width: 220, bottom: 104, listHeight: 280 },
  ],
  [
    'inside the window',
    { left: 900, top: 5, bottom: 35, width: 300 },
    { left: 692, width: 300, top: 39, listHeight: 280 },
  ],
])('a menu over the window lies %s', (_, box, place) => {
  expect(placeMenu(box, { width: 1000, height: 600 })).toEqual(place);
});
