const MARGIN = 16;
const GAP = 12;
/** Below the region's top, where nothing says what the dialog belongs to. */
const UNANCHORED = 64;
const WIDEST = 900;
const TALLEST = 640;
const LEAST_HEIGHT = 280;

type Edges = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

const between = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high));

/** Where the dialog stands: below what has opened it, within the region of the page, and never outside the window. */
export function placeDialog(
  region: Edges,
  anchor: Pick<Edges, 'left' | 'bottom'> | undefined,
  { innerWidth, innerHeight }: Pick<Window, 'innerWidth' | 'innerHeight'>,
) {
  const left = Math.max(0, region.left) + MARGIN;
  const right = Math.min(innerWidth, region.right) - MARGIN;
  const bottom = Math.min(innerHeight, region.bottom) - MARGIN;
  const width = between(0, right - left, WIDEST);
  const x = between(left, anchor?.left ?? left, right - width);
  const y = between(region.top + GAP, anchor ? anchor.bottom + GAP : region.top + UNANCHORED, bottom - LEAST_HEIGHT);
  return { x, y, width, height: between(0, bottom - y, TALLEST) };
}
