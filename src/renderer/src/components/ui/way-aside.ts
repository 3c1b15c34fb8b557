/**
 * Works out, from rectangles alone, the shortest single move that frees a box from those it
 * touches. Boxes closer than GAP count as touching. One way up and one sideways are computed from
 * the covered boxes, then checked against all boxes and the room.
 */
const GAP = 8;

type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

const moved = ({ left, top, right, bottom }: Box, x: number, y: number): Box => ({
  left: left + x,
  top: top + y,
  right: right + x,
  bottom: bottom + y,
});
const meet = (one: Box, other: Box) =>
  one.left < other.right + GAP &&
  other.left < one.right + GAP &&
  one.top < other.bottom + GAP &&
  other.top < one.bottom + GAP;

/**
 * Rounds away from zero, -10.2 to -11, since rounding inwards would leave less than GAP and isFree
 * would refuse the move.
 */
const outwards = (way: number) => Math.sign(way) * Math.ceil(Math.abs(way));

/** How far something has to move up or towards the middle so that it covers none of these boxes; nowhere where no way is free. */
export function wayAside(home: Box, boxes: readonly Box[], room: { width: number; height: number }): [number, number] {
  const covered = boxes.filter((box) => meet(home, box));
  if (covered.length === 0) return [0, 0];
  const up = Math.min(...covered.map(({ top }) => top)) - GAP - home.bottom;
  const towardsMiddle =
    home.left + home.right > room.width
      ? Math.min(...covered.map(({ left }) => left)) - GAP - home.right
      : Math.max(...covered.map(({ right }) => right)) + GAP - home.left;
  const ways: [number, number][] = [
    [0, outwards(up)],
    [outwards(towardsMiddle), 0],
  ];
  const isFree = ([x, y]: [number, number]) => {
    const there = moved(home, x, y);
    return there.left >= 0 && there.right <= room.width && there.top >= 0 && !boxes.some((box) => meet(there, box));
  };
  // One of the two is 0 in either way, so the sum is the distance.
  const length = ([x, y]: [number, number]) => Math.abs(x + y);
  return ways.filter(isFree).sort((one, other) => length(one) - length(other))[0] ?? [0, 0];
}
