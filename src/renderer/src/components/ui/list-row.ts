/**
 * The look of a row that can be chosen, for a link, a button or an item of a list. The chosen one is marked with
 * `aria-current` or `aria-pressed`, and by the bar at its start.
 */
export const listRow = [
  'relative flex min-h-9 w-full cursor-default items-center gap-2 rounded-md px-2 text-start transition-colors select-none',
  'hover:bg-sidebar-row-hover active:bg-sidebar-row-active [&>svg]:text-icon-muted',
  'aria-pressed:here aria-pressed:bg-sidebar-row-selected aria-pressed:font-medium',
  '[&[aria-current]]:here [&[aria-current]]:bg-sidebar-row-selected [&[aria-current]]:font-medium',
].join(' ');
