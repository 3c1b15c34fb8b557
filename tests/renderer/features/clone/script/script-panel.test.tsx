/*
 * Renders the script panel in a browser and drives it as a person would, by clipboard, keyboard,
 * menu and file chooser. What goes in through the field is checked in the settings store, and what
 * changes in the store is checked in the field, so both have to agree after an undo too. Before
 * each test the engine list goes into the query cache, the script becomes "Good evening" and the
 * panel is rendered, in that order. The tests then count their caret positions in that script.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { toast } from '#page/lib/toast.ts';
import { ScriptPanel } from '#page/features/clone/script/script-panel.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { cloneSettingsStore, DEFAULT_CLONE_SETTINGS, setCloneSetting } from '#page/lib/clone-settings.ts';
import { rememberTake, reuseTake } from '#page/speech/takes/take-memory.ts';
import { take } from '#tests/support/page/voices.ts';

const engine = {
  id: 'x',
  available: true,
  display_name: 'Chatter',
  expression_caps: { emotion: 'none', tags: ['[sigh]'] },
};
const text = () => cloneSettingsStore.getState().text;

const DENIED = 'denied';
/**
 * The mocked readText looks at this when it is called, so a test sets it before it presses a paste
 * button. The value of DENIED makes the read reject instead.
 */
let clipboard = '';
beforeEach(async () => {
  queryClient.setQueryData(queryKeys.engines, { tts: { active: 'x', backends: [engine] } });
  vi.spyOn(navigator.clipboard, 'readText').mockImplementation(() =>
    clipboard === DENIED ? Promise.reject(new Error('Denied')) : Promise.resolve(clipboard),
  );
  // In this script "Good" is 0 to 4, 5 is just before "evening" and 12 is the end.
  setCloneSetting('text', 'Good evening');
  await render(
    <QueryClientProvider client={queryClient}>
      <ScriptPanel />
    </QueryClientProvider>,
  );
});
afterEach(() => vi.restoreAllMocks());

const field = () => page.getByRole('textbox').element() as HTMLTextAreaElement;
const select = (start: number, end = start) => {
  field().focus();
  field().setSelectionRange(start, end);
};
/**
 * Exact, because a name would otherwise also match longer names that contain it.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('pasting goes to the caret; replacing everything can be taken back', async () => {
  clipboard = 'lovely ';
  select(5);
  await press('Paste');
  await expect.poll(text).toBe('Good lovely evening');

  clipboard = 'Something else';
  await press(tr('scriptEdit.paste_options'));
  await page.getByRole('menuitem').click();
  await expect.poll(text).toBe('Something else');
  // Undo is offered while the script is still what the replacement left: the "!" hides the button,
  // and deleting the "!" brings it back.
  await userEvent.keyboard('!');
  const undo = page.getByRole('button', { name: tr('scriptEdit.undo') });
  await expect.element(undo).not.toBeInTheDocument();
  await userEvent.keyboard('{Backspace}');
  await undo.click();
  expect(text()).toBe('Good lovely evening');
  expect(field().value).toBe('Good lovely evening');

  const say = vi.spyOn(toast, 'error');
  clipboard = DENIED;
  await press('Paste');
  await expect.poll(() => say.mock.calls).toEqual([[tr('clone.paste_failed')]]);
});

test('an earlier take gives back the script that it replaced, at once and also later', async () => {
  setCloneSetting('speed', 1.5);
  const undo = page.getByRole('button', { name: tr('scriptEdit.undo') });
  // The second round shows that undo gives back the script typed last, not one kept from the first
  // round. The speed goes with the text: the take sets 2, undo returns to 1.5.
  for (const script of ['Never spoken', 'Nor this']) {
    select(0, text().length);
    await userEvent.keyboard(script);
    rememberTake('t', { ...DEFAULT_CLONE_SETTINGS, speed: 2 });
    reuseTake(take('t', { text: 'Spoken before' }));
    await expect.poll(() => field().value).toBe('Spoken before');
    expect(cloneSettingsStore.getState().speed).toBe(2);
    await undo.click();
    await expect.poll(() => field().value).toBe(script);
    expect(cloneSettingsStore.getState()).toMatchObject({ text: script, speed: 1.5 });
  }

  reuseTake(take('t', { text: 'Spoken before' }));
  // "Spoken before" has 13 characters, so this is its end. The first Ctrl+Z takes back the "!",
  // the second the reuse of the take, speed included.
  select(13);
  await userEvent.keyboard('!{Control>}zz{/Control}');
  await expect.poll(text).toBe('Nor this');
  await expect.poll(() => cloneSettingsStore.getState().speed).toBe(1.5);
});

test('a novel is pasted as it is within seconds, and Ctrl+Z takes it back', async () => {
  // 40 characters 4000 times make 160,000, with markup, a tab and a no-break space that must all
  // survive. Only the line ends may change, from CRLF to LF.
  const novel = '\n  “Tea & <b>toast</b>?”\tsaid the\u00a0moth.\n'.repeat(4000);
  const pasted = new DataTransfer();
  pasted.setData('text/plain', novel.replaceAll('\n', '\r\n'));
  select(5);
  const start = performance.now();
  // The browser inserts nothing for a dispatched paste event, so the text has to come from the
  // page's own handler. That runs before dispatchEvent returns, which is why the next line need
  // not poll.
  field().dispatchEvent(new ClipboardEvent('paste', { clipboardData: pasted, bubbles: true, cancelable: true }));
  // Compared to a boolean, so that a failure doesn't print two very long strings.
  expect(text() === `Good ${novel}evening`).toBe(true);
  expect(performance.now() - start).toBeLessThan(12_000);
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.poll(text).toBe('Good evening');
});

test('a reaction is put in by keyboard alone, and only one that the engine makes', async () => {
  select(0, 4);
  await userEvent.keyboard('{Alt>}/{/Alt}');
  const sigh = page.getByRole('menuitem', { name: '[sigh]' });
  await expect.element(sigh).toHaveFocus();
  // The tags are English in every script: what they mean stands before them.
  const surprise = page.getByRole('group', { name: tr('stories.tones.surprise') });
  await expect.element(surprise.getByRole('menuitem', { name: '[surprise-yo]' })).toBeVisible();
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(page.getByRole('menuitem', { name: '[breath]' })).toHaveFocus();
  // [breath] can have the focus but is not among the engine's tags, so Enter changes nothing.
  await userEvent.keyboard('{Enter}');
  expect(text()).toBe('Good evening');
  await userEvent.keyboard('{ArrowDown}{Enter}');
  // The tag goes before the selection instead of replacing it: its 6 characters move "Good" from
  // 0–4 to 6–10.
  expect([text(), field().selectionStart, field().selectionEnd]).toEqual(['[sigh]Good evening', 6, 10]);
  await expect.element(sigh).not.toBeInTheDocument();

  const others = vi.fn();
  window.addEventListener('keydown', others);
  await userEvent.keyboard('{Alt>}/{/Alt}');
  await expect.element(sigh).toHaveFocus();
  // Forgets the keys that opened the menu, so that Escape alone is judged. The menu has to keep it
  // from listeners on the window.
  others.mockClear();
  await userEvent.keyboard('{Escape}');
  window.removeEventListener('keydown', others);
  expect(others).not.toHaveBeenCalled();
  expect(document.activeElement).toBe(field());

  await userEvent.keyboard('{Alt>}/{/Alt}');
  await expect.element(sigh).toHaveFocus();
  window.dispatchEvent(new Event('resize'));
  await expect.element(sigh).not.toBeInTheDocument();
});

test('a document goes to the caret, unless the script was changed meanwhile', async () => {
  const files = document.querySelector<HTMLInputElement>('input[type=file]')!;
  const choose = (name: string, content: string) => userEvent.upload(files, new File([content], name));
  const say = vi.spyOn(toast, 'error');
  select(12);
  await choose('more.txt', 'All\r\nof you');
  // A blank line parts the document from the text before it, and CRLF becomes LF.
  await expect.poll(text).toBe('Good evening\n\nAll\nof you');
  await choose('more.exe', 'x');
  await expect.poll(() => say.mock.calls).toEqual([[tr('scriptEdit.unsupported_file')]]);
  expect(text()).toBe('Good evening\n\nAll\nof you');

  // Somebody reads a long one from its beginning on.
  field().style.maxHeight = '200px';
  await choose('long.txt', 'And so on.\n'.repeat(500));
  await expect.poll(() => text().length).toBeGreaterThan(5000);
  // The caret goes to the end of the 5500 added characters, but the view must not follow it there.
  expect(field().scrollTop).toBeLessThan(200);
  expect(field().selectionStart).toBe(text().length);
});
