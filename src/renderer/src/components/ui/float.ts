/** How everything that floats comes and goes: a short fade and zoom. */
export const floatIn = [
  'origin-(--transform-origin) transition-[opacity,scale] ease-out data-instant:transition-none',
  'data-starting-style:scale-95 data-starting-style:opacity-0 data-ending-style:scale-95 data-ending-style:opacity-0',
];
