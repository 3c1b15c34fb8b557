/*
 * Renders the timeline in a browser, works it with pointer events and keys, and reads the result
 * from the line times in the session, the undo depth and the pixels of the canvas. `show` opens a
 * dub and waits until the track is laid out; only then do the pixel distances given to `drag` mean
 * anything. Film and track are 100 seconds and 1000 pixels unless a test says otherwise. Session
 * and edit history are shared stores, so edits within a test build on each other unless they are
 * undone.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { TimelinePane } from '#page/features/dubbing/timeline/timeline-pane.tsx';
import { tr } from '#page/i18n/index.ts';
import { clocks, publishPlaybackClock } from '#page/lib/audio/playback-clock.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { editHistory, undoDubEdit } from '#page/lib/dubbing/edit-history.ts';
import { dubLine, openDub } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

type Times = [start: number, end: number];
const WIDTH = 1000;

/** At first ten pixels are a second. */
async function show(
  times: Times[],
  { onsets = [], peaks = [], ...session }: Partial<DubSession> & { onsets?: number[]; peaks?: number[] } = {},
) {
  answerRequests({ 'GET /dub/onsets/job': { body: { onsets, peaks } } });
  await page.viewport(WIDTH, 820);
  openDub(
    times.map(([start, end], at) => dubLine(`l${at + 1}`, `Line ${at + 1}`, { start, end })),
    { duration: 100, ...session },
  );
  const { container } = await render(<TimelinePane />);
  // Dragging before the track has its width would turn pixels into wrong times. Onsets arrive by
  // request, and their strokes in the drawing are the sign that snapping can use them.
  await expect.poll(() => container.querySelector('[data-slot="track"]')?.clientWidth).toBe(WIDTH);
  if (onsets.length > 0) await expect.poll(() => strokes(container)).toBeGreaterThan(0);
  return container;
}

/** Which pixels of one row of the drawing are drawn on. */
function drawnOn(container: HTMLElement, row: (height: number) => number): number[] {
  const canvas = container.querySelector('canvas')!;
  // The row is worked out from canvas.height, because getImageData counts in the canvas's own
  // pixels.
  const { data } = canvas.getContext('2d')!.getImageData(0, row(canvas.height), canvas.width, 1);
  // A pixel takes four bytes, the last of which is its opacity; above 0, something was drawn
  // there.
  return Array.from({ length: canvas.width }, (_, at) => at).filter((at) => data[at * 4 + 3]! > 0);
}
/** In the lowest row, which no wave reaches. */
const strokes = (container: HTMLElement) => drawnOn(container, (height) => height - 1).length;

const block = (number: number) =>
  page.getByRole('option', { name: new RegExp(`^${tr('clone.text_label')} ${number},`) });
const times = () => dubSession.getState().segments.map(({ start, end }) => [start, end]);
const steps = () => editHistory.getState().undoDepth;

/** Takes hold of a line, moves by these pixels one after the other, and lets go. */
async function drag(number: number, by: number[], { edge = '', end = 'pointerup', altKey = false } = {}) {
  const element = await block(number).findElement();
  const held = edge ? element.querySelector(`[data-edge=${edge}]`)! : element;
  const { left, width } = element.getBoundingClientRect();
  // dx is the distance from where the drag began, not from the last move, so [-20, 43, 37] ends 37
  // pixels to the right. An edge is also held at the middle of the block, since only the
  // difference counts.
  const tell = (type: string, dx: number) =>
    held.dispatchEvent(
      new PointerEvent(type, { bubbles: true, pointerId: 1, button: 0, clientX: left + width / 2 + dx, altKey }),
    );
  tell('pointerdown', 0);
  for (const dx of by) tell('pointermove', dx);
  if (end === 'Escape') await userEvent.keyboard('{Escape}');
  // After Escape the button is still let go, as a hand would do, and this late pointerup must not
  // carry out the move.
  tell(end === 'Escape' ? 'pointerup' : end, by.at(-1) ?? 0);
}

const three: Times[] = [
  [10, 20],
  [30, 40],
  [50, 60],
];

test('a drag is one step, however many ways it went, and one that is called off leaves no trace', async () => {
  await show(three);
  // At ten pixels a second, 37 pixels are 3.7 seconds, rounded to 4: 30 to 40 becomes 34 to 44.
  await drag(2, [-20, 43, 37]);
  // Seen from so far, whole seconds are meant.
  expect(times()).toEqual([three[0], [34, 44], three[2]]);
  expect(steps()).toBe(1);
  undoDubEdit();
  expect(times()).toEqual(three);

  // Two pixels are 0.2 seconds, which leaves the line where it is and must not be recorded as a
  // step either.
  await drag(2, [2]);
  await drag(2, [37], { end: 'pointercancel' });
  await drag(2, [37], { end: 'Escape' });
  expect(times()).toEqual(three);
  expect(steps()).toBe(0);
  await expect.element(block(2)).toHaveAccessibleName(/0:30\.0 - 0:40\.0$/);
});

test('the sound stands at its time, also when the picture or a line outlasts it', async () => {
  // The line stretches the track to 200 seconds, so the film's 100 seconds of sound fill only the
  // left 500 pixels. Each of the four peaks takes 125 of them, and the last, a loud one, lies
  // between 375 and 500. Sound spread over the whole track would reach far beyond that.
  const container = await show([[10, 200]], { peaks: [1, 1, 0, 1] });
  const wave = () => drawnOn(container, (height) => Math.round(height / 3));
  await expect.poll(() => wave().at(-1)).toBeGreaterThan(375);
  expect(wave().at(-1)).toBeLessThan(500);
});

test('an edge snaps within the same eight pixels at every zoom, and goes free with Alt', async () => {
  await show(
    [
      [2, 4],
      [6, 8],
    ],
    { duration: 20, onsets: [9] },
  );
  for (const zoom of [1, 2, 4, 8, 16]) {
    // 20 seconds on 1000 pixels are 50 pixels a second, and each click on zoom doubles that.
    const second = 50 * zoom;
    const dragEnd = async (past: number, options = {}) => {
      // The end goes from 8 to the onset at 9 and `past` pixels beyond. The result is how far from
      // the onset it came to rest: 7 is pulled back to 0, 9 is out of reach, and 4 stays with Alt.
      await drag(2, [second + past], { edge: 'end', ...options });
      const [, end] = times()[1]!;
      // The end is read first and then put back to 8, so that the next drag starts from the same
      // place.
      undoDubEdit();
      return Math.round((end! - 9) * second);
    };
    expect([await dragEnd(7), await dragEnd(9), await dragEnd(4, { altKey: true })], `zoom ${zoom}`).toEqual([0, 9, 4]);
    if (zoom < 16) await page.getByRole('button', { name: tr('trimmer.zoom_in') }).click();
  }
});

test('all of it goes by keyboard', async () => {
  await show(three, { onsets: [12, 31] });
  // The space key below leaves its seek on the clock of this name, so the clock has to be
  // published first.
  publishPlaybackClock('dub-preview', 0, 100);
  await userEvent.tab();
  // How many stops lie before the lines is left open, so Tab is pressed until an option has the
  // focus.
  while (document.activeElement?.role !== 'option') await userEvent.tab();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(block(2)).toHaveFocus();
  await expect.element(block(2)).toHaveAttribute('aria-selected', 'true');

  await userEvent.keyboard(' ');
  expect(clocks.getState().get('dub-preview')?.seek).toMatchObject({ time: 30, end: 40, play: true });
  await userEvent.keyboard('s');
  // `s` takes the start to the onset at 31; the end stays.
  expect(times()[1]).toEqual([31, 40]);
  await userEvent.keyboard(
    '{Enter}{ArrowLeft}{Shift>}{ArrowRight}{/Shift}{Alt>}{ArrowRight}{/Alt}{Control>}{ArrowLeft}{/Control}',
  );
  expect(times()[1]).toEqual([30.9, 40.02]);
  // The `s` above and the four arrows make five steps; Enter by itself changes no time.
  expect(steps()).toBe(5);
  // An arrow that is held is one step, too.
  await userEvent.keyboard('{ArrowLeft>20/}');
  expect(times()[1]).toEqual([30.7, 40.02]);
  expect(steps()).toBe(6);
  // The next arrow may come before the last one is let go.
  await userEvent.keyboard('{ArrowRight>}{ArrowLeft>}{/ArrowRight}{/ArrowLeft}');
  expect(times()[1]).toEqual([30.7, 40.02]);
  // Right and left cancel out, yet each is a step of its own: the depth goes from 6 to 8 while the
  // times stay.
  expect(steps()).toBe(8);

  // Escape ends the adjusting that Enter began, so the arrow goes to the next line again instead
  // of changing a time.
  await userEvent.keyboard('{Escape}{ArrowRight}');
  await expect.element(block(3)).toHaveFocus();
  await userEvent.keyboard('{Delete}');
  expect(times()).toHaveLength(2);
  // The last line is gone, so the focus falls to the one before it; without that, the keyboard
  // would lose its place.
  await expect.element(block(2)).toHaveFocus();
  // A held key takes no line after the first one.
  const held = new KeyboardEvent('keydown', { key: 'Delete', repeat: true, bubbles: true });
  document.activeElement!.dispatchEvent(held);
  expect(times()).toHaveLength(2);
});

test('overlapping lines are told, and found from wherever the timeline was scrolled to', async () => {
  const container = await show([...three, [70, 90], [80, 95]]);
  await page.getByRole('button', { name: tr('segmentEditing.overlap') }).click();
  await expect.element(block(4)).toHaveFocus();
  await expect.poll(() => container.querySelector('[data-slot="track"]')?.clientWidth).toBe(16 * WIDTH);
  await expect.element(block(4)).toBeInViewport();
});

test('nothing moves while the dub is at work, and lines that end after the film still fit', async () => {
  await show(
    [
      [10, 20],
      [90, 125],
    ],
    { phase: 'generating' },
  );
  // 125 seconds, the end of the second line, lies beyond the film's 100 and still has to be on
  // screen.
  await expect.element(page.getByText('2:05.0')).toBeVisible();
  await drag(1, [50]);
  // The focus is set directly, so the keys do reach the line, and it is the running phase that
  // makes them do nothing.
  (await block(1).findElement()).focus();
  await userEvent.keyboard('{Enter}{ArrowRight}{Delete}');
  expect(times()).toEqual([
    [10, 20],
    [90, 125],
  ]);
});
