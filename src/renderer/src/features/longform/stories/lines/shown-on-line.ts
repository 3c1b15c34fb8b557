/** What can be done with a line shows under the pointer and with the focus, and always where no pointer can rest. */
export const shownOnLine = [
  'opacity-0 transition-opacity group-hover/line:opacity-100 group-focus-within/line:opacity-100',
  'aria-expanded:opacity-100 [@media(hover:none)]:opacity-100',
].join(' ');
