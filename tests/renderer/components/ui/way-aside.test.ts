/*
 * Checks how far a notice at the lower right moves to uncover what lies beneath it. A gap of 8
 * pixels stays: over a menu whose top is 700, the 50 high notice goes from 740 to 642.
 */
import { expect, test } from 'vitest';
import { wayAside } from '#page/components/ui/way-aside.ts';

const box = (left: number, top: number, width: number, height: number) => new DOMRect(left, top, width, height);
const room = { width: 1000, height: 800 };
const home = box(640, 740, 350, 50);

test.for<[string, DOMRect[], [number, number]]>([
  ['stays where it covers nothing', [box(100, 100, 300, 300)], [0, 0]],
  ['goes over a low menu', [box(600, 700, 200, 60)], [0, -98]],
  ['goes beside a tall one', [box(900, 60, 90, 700)], [-98, 0]],
  ['takes no way that covers something else', [box(900, 10, 90, 750), box(500, 740, 100, 50)], [0, 0]],
])('a notice %s', ([, boxes, way]) => {
  expect(wayAside(home, boxes, room)).toEqual(way);
  const mirrored = boxes.map(({ right, top, width, height }) => box(room.width - right, top, width, height));
  // The mirrored layout must give the mirrored way. Negating 0 yields -0, which toEqual tells
  // apart from 0, so it is turned back.
  expect(wayAside(box(10, 740, 350, 50), mirrored, room)).toEqual([-way[0] || 0, way[1]]);
});
