/*
 * Casts voices to speakers on the casting board, by dragging, by keyboard and by made-up drops,
 * and compares the dub session and its undo history with what the board shows. show loads three
 * lines into the session, mounts the board, unfolds it and waits for the voices. A speaker's voice
 * may stand on whole lines and on parts of merged ones, so the tests look at both.
 */
import { Outlet } from '@tanstack/react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { CastingBoard } from '#page/features/dubbing/casting/casting-board.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { editHistory, undoDubEdit } from '#page/lib/dubbing/edit-history.ts';
import { dubLine, openDub, shownLines } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

/**
 * Character ranges within 'Two two': 0 to 3 is 'Two' and 4 to 7 is 'two', with the blank between
 * them in neither.
 */
const both = [
  { textStart: 0, textEnd: 3, speaker_id: 'Ana' },
  { textStart: 4, textEnd: 7, speaker_id: 'Ben', profile_id: 'auto:ben' },
];
/** Ben speaks only within a merged line. */
const lines = [
  dubLine('1', 'One', { speaker_id: 'Ana', sync_ratio: 1.2 }),
  dubLine('2', 'Two two', { speaker_id: 'Ana', merge_parts: both }),
  dubLine('3', 'Three', { speaker_id: 'Cem', profile_id: 'gone' }),
];

async function show(session: Partial<DubSession> = {}) {
  queryClient.clear();
  answerRequests({ 'GET /profiles': { body: [voice('Ida')] } });
  openDub(lines, session);
  await showStudio({ pages: { '/': CastingBoard }, frame: () => <Outlet /> });
  await page.getByText(tr('dub.cast')).click();
  // Ida appears only after the profiles have been answered; a test that acted earlier would find
  // no voice to cast.
  await expect.element(chip('Ida')).toBeVisible();
}

const chip = (name: string) => page.getByRole('list', { name: tr('dub.casting_voices') }).getByTitle(name);
const card = (speaker: string) =>
  page
    .getByRole('list', { name: tr('dub.cast') })
    .getByRole('listitem')
    .filter({ hasText: speaker });
const menu = (speaker: string) => page.getByRole('button', { name: tr('dub.casting_assign_to', { speaker }) });
/**
 * Looks at whole lines only. Ben, who has none, shows up solely in merge_parts.
 */
const voices = () => dubSession.getState().segments.map((line) => line.profile_id);
const steps = () => editHistory.getState().undoDepth;

test('a voice that is dragged onto a speaker speaks all of their lines, in one step', async () => {
  await show();
  // Held for the comparison after the undos, which works only because edits replace the lines
  // instead of changing them in place.
  const { segments: before } = dubSession.getState();
  await userEvent.dragAndDrop(chip('Ida'), card('Ana'));
  await expect.element(menu('Ana')).toHaveTextContent('Ida');
  await expect.element(page.getByText(tr('dub.casting_assigned', { voice: 'Ida', speaker: 'Ana' }))).toBeVisible();
  expect(voices()).toEqual(['Ida', 'Ida', 'gone']);
  // Within the merged line only Ana's part changes hands; Ben keeps his voice.
  expect(dubSession.getState().segments[1]?.merge_parts?.map((part) => part.profile_id)).toEqual(['Ida', 'auto:ben']);
  // The ratio of 1.2 belonged to the line as spoken by the old voice, so it goes with it.
  expect(shownLines()[0]?.sync_ratio).toBeUndefined();
  // Two lines and a part were changed, yet one undo has to take all of it back.
  expect(steps()).toBe(1);

  await userEvent.dragAndDrop(chip(tr('dub.default')), card('Ana'));
  expect(voices()).toEqual(['', '', 'gone']);
  // Two casts were made, so two undos lead back to the lines as they were opened.
  undoDubEdit();
  undoDubEdit();
  expect(dubSession.getState().segments).toEqual(before);
});

test('by keyboard, a speaker gets their own voice or a designed one', async () => {
  await show();
  await expect.element(menu('Ben')).toHaveTextContent(`${tr('dub.auto')} · Ben`);
  // The stored voice 'gone' is not among the profiles, so the menu shows the default instead.
  await expect.element(menu('Cem')).toHaveTextContent(tr('dub.default'));
  // Focused without a click, so that Enter alone opens the menu.
  (await menu('Cem').findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('menuitemradio', { name: `${tr('dub.auto')} · Cem` })).toBeVisible();
  // Home leads to the first entry, the speaker's own voice, which is stored in lower case as
  // 'auto:cem'.
  await userEvent.keyboard('{Home}{Enter}');
  await expect.poll(voices).toEqual([undefined, undefined, 'auto:cem']);
  // Focus has to return here, or the next Enter would not open the menu again.
  await expect.element(menu('Cem')).toHaveFocus();
  await userEvent.keyboard('{Enter}{End}{Enter}');
  await expect.poll(voices).toEqual([undefined, undefined, 'preset:sichuan']);
  expect(steps()).toBe(2);
});

test('what is no voice of the speaker casts nobody, and nothing is cast while the dub is at work', async () => {
  await show();
  // Dragging a chip could bring only voices from the list, so the event is built by hand to carry
  // any text. It bubbles so that a handler further up gets it too.
  const drop = async (speaker: string, text: string) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.setData('text/plain', text);
    const element = await card(speaker).findElement();
    element.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer }));
  };
  // The last of these is a real voice, but Ben's own, and Ana can't be given it.
  for (const text of ['', 'Some words', 'auto:ben']) await drop('Ana', text);
  expect(steps()).toBe(0);
  dubSession.setState({ phase: 'generating' });
  await expect.element(menu('Ana')).toBeDisabled();
  // Ida would be a valid voice for Ana, so only the running phase can be what stops this drop.
  await drop('Ana', 'Ida');
  expect(voices()).toEqual([undefined, undefined, 'gone']);
  vi.unstubAllGlobals();
});
