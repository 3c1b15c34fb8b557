/**
 * Turns a trigger's box and the window's size into coordinates for a fixed element, with either
 * `top` or `bottom` set.
 */
const GAP = 4;
const MARGIN = 8;
const LIST_HEIGHT = 280;
const ENOUGH_ROOM = 220;

export type MenuPlacement = { left: number; width: number; top?: number; bottom?: number; listHeight: number };

/** Where a menu goes that is drawn over the whole window: beside its trigger, inside the window's edges. */
export function placeMenu(
  trigger: Pick<DOMRect, 'left' | 'top' | 'bottom' | 'width'>,
  view: { width: number; height: number },
): MenuPlacement {
  const width = Math.min(Math.max(trigger.width, 220), view.width - 2 * MARGIN);
  // The outer `max` wins, so a menu never starts left of the margin.
  const left = Math.max(MARGIN, Math.min(trigger.left, view.width - width - MARGIN));
  const below = view.height - trigger.bottom - GAP;
  const above = trigger.top - GAP;
  // With 100 below and 400 above, the menu opens upwards and its list gets 280.
  const upwards = below < ENOUGH_ROOM && above > below;
  const listHeight = Math.max(120, Math.floor(Math.min(LIST_HEIGHT, upwards ? above : below)));
  return upwards
    ? { left, width, bottom: view.height - trigger.top + GAP, listHeight }
    : { left, width, top: trigger.bottom + GAP, listHeight };
}
