/*
 * Pins down the timing arithmetic behind editing lines on a dubbing timeline: snapping, clamping
 * against neighbours, finding overlaps, placing a new line and committing an edit. Times are in
 * seconds throughout. Each test calls the functions directly with small hand-made lines, so the
 * expected numbers can be worked out from the inputs. No state passes between the tests.
 */
import { expect, test } from 'vitest';
import {
  clampSegmentEdit,
  commitMoveResize,
  detectOverlaps,
  insertionSlot,
  nearestOnset,
  snapCandidates,
  snapTime,
} from '#page/lib/dubbing/timeline.ts';
import type { DubLine } from '#page/lib/dubbing/line.ts';
import { dubLine, linesIn } from '#tests/support/page/dubbing.ts';

// The threshold is inclusive: 0.75 lies exactly 0.25 from 1 and still snaps. 1.25 is just as far,
// so this row also fixes the tie. NaN and Infinity must not disturb the search for the nearest.
test.for([
  [[1.25, 0.75], 0.25, 0.75],
  [[1.25, 0.75], 0.2, undefined],
  [[NaN, Infinity, 1.1, 0.95], 0.2, 0.95],
] as const)('of %o within %d, 1 s snaps to %o', ([candidates, threshold, candidate]) => {
  expect(snapTime(1, candidates, threshold)).toEqual({ time: candidate ?? 1, candidate });
});

test('whole seconds are candidates while they lie close together on the screen', () => {
  // The undefined start and the NaN playhead must drop out of the result.
  const surroundings = { onsets: [1], previousEnd: 2, nextStart: undefined, playhead: NaN, time: 3.4 };
  // Around 3.4 the whole seconds 3 and 4 join the onset and the previous end; from 40 pixels per
  // second on they no longer do.
  expect(snapCandidates({ ...surroundings, pxPerSec: 39 })).toEqual([1, 2, 3, 4]);
  expect(snapCandidates({ ...surroundings, pxPerSec: 40 })).toEqual([1, 2]);
  // 1 and 3 are equally far from 2, and the earlier onset wins.
  expect(nearestOnset(2, [1, 3, 5])).toBe(1);
  expect(nearestOnset(2, [])).toBeUndefined();
});

// A start or end gesture moves one edge only, so the 0 proposed for the other is ignored. An edge
// dragged too far leaves 0.3 s of the line: 8 - 0.3 = 7.7 and 6 + 0.3 = 6.3. Even with overlap
// allowed, the start stops at 4.8, 0.2 s inside the line that ends at 5.
test.for([
  ['start', { start: 4.7, end: 0 }, {}, [5, 8]],
  ['start', { start: 4.7, end: 0 }, { allowOverlap: true }, [4.8, 8]],
  ['start', { start: 7.9, end: 0 }, {}, [7.7, 8]],
  ['end', { start: 0, end: 12 }, {}, [6, 10]],
  ['end', { start: 0, end: 3 }, {}, [6, 6.3]],
  ['move', { start: 9, end: 0 }, {}, [8, 10]],
  ['move', { start: 1, end: 0 }, {}, [5, 7]],
] as const)('a %s to %o with %o stops at %o', ([gesture, proposed, options, [start, end]]) => {
  const lines = [
    dubLine('1', 'a', { end: 5 }),
    dubLine('2', 'b', { start: 6, end: 8 }),
    dubLine('3', 'c', { start: 10 }),
  ];
  expect(clampSegmentEdit(lines, 1, gesture, proposed, options)).toEqual({ start, end });
});

test('the ends of the film hold a line, and one without room stays at its earliest place', () => {
  const only = [dubLine('1', 'a', { start: 1, end: 3 })];
  expect(clampSegmentEdit(only, 0, 'move', { start: -4, end: 0 })).toEqual({ start: 0, end: 2 });
  expect(clampSegmentEdit(only, 0, 'end', { start: 0, end: 9 }, { duration: 4 })).toEqual({ start: 1, end: 4 });
  // The gap from 5 to 6.5 is shorter than the 2 s line, which keeps its length and runs into the
  // next one.
  const tight = [
    dubLine('1', 'a', { end: 5 }),
    dubLine('2', 'b', { start: 5, end: 7 }),
    dubLine('3', 'c', { start: 6.5 }),
  ];
  expect(clampSegmentEdit(tight, 1, 'move', { start: 6, end: 8 })).toEqual({ start: 5, end: 7 });
});

test.for([
  [[0, 2], [2, 3], [], []],
  [[0, 2], [1.9999995, 3], [], []],
  [
    [0, 5],
    [1, 2],
    [3, 4],
    ['0', '1', '2'],
  ],
  [
    [3, 4],
    [0, 2],
    [1, 3],
    ['1', '2'],
  ],
] as [number[], number[], number[], string[]][])('of lines at %o, %o and %o, %o overlap', ([...times]) => {
  const overlapping = times.pop();
  // Empty entries pad the rows with two lines and go before the ids are given out.
  const lines = (times as number[][])
    .filter((time) => time.length > 0)
    .map(([start, end], index) => ({ id: `${index}`, start: start!, end: end! }));
  expect([...detectOverlaps(lines)].toSorted()).toEqual(overlapping);
});

// A gap of 0.4 s is filled exactly, while one of 0.25 s is too small: the new line then takes its
// full 2 s and overlaps the next.
test.for([
  [4.45, [4.2, 6.2]],
  [4.6, [4.2, 4.6]],
  [undefined, [4.2, 6.2]],
] as const)('before a line at %o a new one takes %o', ([next, [start, end]]) => {
  const slot = insertionSlot({ start: 0, end: 4.2 }, next === undefined ? undefined : { start: next, end: 9 });
  expect(slot).toEqual({ start, end });
});

test('a resized line is spoken at the speed that fits its first length, a moved one as before', () => {
  const [line] = linesIn([dubLine('1', 'a', { speed: 1.1 })]) as [DubLine];
  // Times are rounded to milliseconds, and an unchanged length leaves the speed of 1.1 alone.
  expect(commitMoveResize(line, { start: 1.23449, end: 3.23449 })).toEqual({ ...line, start: 1.234, end: 3.234 });
  const longer = commitMoveResize(line, { start: 0, end: 2.5 });
  expect(longer).toMatchObject({ speed: 0.8, original_duration: 2 });
  // Speed is reckoned from the first length, not the last one: 2 / 1.6 = 1.25, where 2.5 / 1.6
  // would drift with each resize. Back at 2 s the property disappears.
  expect(commitMoveResize(longer, { start: 0, end: 1.6 }).speed).toBe(1.25);
  expect(commitMoveResize(longer, { start: 0, end: 2 })).not.toHaveProperty('speed');
});
