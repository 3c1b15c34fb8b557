import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { dubSession, initial, type DubSession } from '#page/lib/dubbing/dub-session.ts';
import { clearDubEditHistory } from '#page/lib/dubbing/edit-history.ts';
import type { DubSegment } from '#shared/wire/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

beforeEach(() => {
  queryClient.clear();
  clearDubEditHistory();
});
afterEach(() => vi.unstubAllGlobals());

const line = (id: string, text: string, more: Partial<DubSegment> = {}): DubSegment => {
  const at = Number(id);
  return { id, start: at * 4, end: at * 4 + 3, text, speaker_id: 'Speaker 1', ...more };
};

async function show(session: Partial<DubSession>, answers: Parameters<typeof answerRequests>[0] = {}) {
  dubSession.setState({ ...initial, jobId: 'film', filename: 'film.mp4', phase: 'editing', ...session }, true);
  const requests = answerRequests({ 'GET /profiles': { body: [voice('Ida')] }, ...answers });
  await showStudio({ pages: { '/dub': DubPage } });
  return requests;
}
const texts = () => dubSession.getState().segments.map(({ text }) => text);
const button = (name: string) => page.getByRole('button', { name, exact: true });
const editor = (number: number) => page.getByRole('textbox', { name: `${tr('clone.text_label')} ${number}` });

test('by keyboard lines are written, split, merged and undone, and the caret goes on where the work does', async () => {
  await show({ segments: [line('1', 'One two'), line('2', 'Three'), line('3', 'Four')] });
  button('One two').element().focus();
  await userEvent.keyboard('{Enter}!');
  expect(texts()[0]).toBe('One two!');
  await userEvent.keyboard('{Tab}');
  await expect.element(editor(2)).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Home}{ArrowRight}{ArrowRight}{ArrowRight}{Control>}d{/Control}');
  expect(texts()).toEqual(['One', 'two!', 'Three', 'Four']);
  await expect.element(editor(2)).toHaveFocus();
  await userEvent.keyboard('{Control>}m{/Control}');
  expect(texts()).toEqual(['One', 'two! Three', 'Four']);
  await expect.element(editor(2)).toHaveFocus();
  await userEvent.keyboard('and ');
  expect(texts()[1]).toBe('two! and Three');

  await userEvent.keyboard('{Escape}{Control>}zzzz{/Control}');
  expect(texts()).toEqual(['One two', 'Three', 'Four']);
  await userEvent.keyboard('{Control>}{Shift>}z{/Shift}{/Control}');
  expect(texts()[0]).toBe('One two!');
});

const lines = [line('1', 'One'), line('2', 'Two', { speaker_id: 'Speaker 2' }), line('3', 'Three')];
const segments = () => dubSession.getState().segments;

test('ticked lines change together, in one step', async () => {
  await show({ segments: lines });
  for (const number of [1, 3])
    await page.getByRole('checkbox', { name: `${tr('modelSettings.select')} ${number}` }).click();
  const choose = async (menu: string, item: string) => {
    await button(menu).click();
    await page.getByRole('menuitem', { name: item }).click();
  };
  await choose(tr('dub.set_speaker'), tr('dub.new_speaker'));
  await choose(tr('dub.set_voice'), 'Ida');
  expect(segments().map((one) => [one.speaker_id, one.profile_id])).toEqual([
    ['Speaker 3', 'Ida'],
    ['Speaker 2', undefined],
    ['Speaker 3', 'Ida'],
  ]);
  await button(tr('dub.delete_selected')).click();
  expect(texts()).toEqual(['Two']);
  await expect.element(button(tr('dub.clear_selection'))).not.toBeInTheDocument();
  await button(tr('segmentEditing.undo')).click();
  expect(texts()).toEqual(['One', 'Two', 'Three']);
});

test('a line’s options keep to their limits, and its times to the neighbours', async () => {
  await show({ segments: lines, duration: 16 });
  await button(`Speaker 2 · ${tr('clone.auto')}`).click();
  const field = (name: string) => page.getByRole('spinbutton', { name, exact: true });
  const enter = (name: string, text: string) => field(name).fill(text);

  await enter(tr('clone.speed'), '2.5');
  expect(segments()[1]?.speed).toBeUndefined();
  await enter(tr('clone.speed'), '1.5');
  await enter(tr('player.volume'), '0.5');
  expect(segments()[1]).toMatchObject({ speed: 1.5, gain: 0.5 });

  await enter(tr('dubWorkspace.end'), '99');
  await userEvent.keyboard('{Enter}');
  expect(segments()[1]?.end).toBe(12);
  await expect.element(field(tr('dubWorkspace.end'))).toHaveValue(12);
  await enter(tr('dubWorkspace.start'), '1');
  await userEvent.keyboard('{Escape}');
  expect(segments()[1]?.start).toBe(8);
  await expect.element(field(tr('dubWorkspace.start'))).toHaveValue(8);
});
