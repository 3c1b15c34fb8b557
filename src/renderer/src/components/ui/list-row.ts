const chosen = 'aria-pressed:bg-sidebar-row-selected [&[aria-current]]:bg-sidebar-row-selected';

/**
 * The look of a row that can be chosen, for a link, a button or an item of a list. The chosen one is marked with
 * `aria-current` or `aria-pressed`, and by the bar at its start.
 */
export const listRow = [
  'relative flex min-h-9 w-full cursor-default items-center gap-2 rounded-md px-2 text-start transition-colors select-none',
  'hover:bg-sidebar-row-hover active:bg-sidebar-row-active [&>svg]:text-icon-muted',
  'aria-pressed:here aria-pressed:font-medium [&[aria-current]]:here [&[aria-current]]:font-medium',
  chosen,
].join(' ');

/** The same for rows of several lines, from edge to edge with a hairline below each. Their words keep their weight. */
export const tallRow = [
  'relative block w-full cursor-default border-b px-4 py-3 text-start transition-colors select-none focus-visible:-outline-offset-2',
  'hover:bg-sidebar-row-hover active:bg-sidebar-row-active',
  'aria-pressed:here-long [&[aria-current]]:here-long',
  chosen,
].join(' ');
