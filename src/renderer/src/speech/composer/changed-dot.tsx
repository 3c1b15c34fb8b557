/** On a button that leads to settings: some of them aren't as they come. */
export const ChangedDot = () => (
  <span aria-hidden className="absolute end-1.5 top-1.5 size-1.5 rounded-full bg-primary" />
);
