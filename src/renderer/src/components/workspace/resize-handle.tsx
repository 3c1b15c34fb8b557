import type { HTMLAttributes } from 'react';

/** The inner edge of a pane at the page's start; takes the separator's properties from `usePaneResize`. */
export function ResizeHandle({ label, ...props }: HTMLAttributes<HTMLDivElement> & { label: string }) {
  return (
    <div
      aria-label={label}
      className="absolute inset-y-0 -end-1 z-10 w-2 cursor-col-resize touch-none after:absolute after:inset-y-0 after:start-[3px] after:w-px hover:after:bg-input focus-visible:outline-none focus-visible:after:w-0.5 focus-visible:after:bg-ring active:after:bg-ring"
      {...props}
    />
  );
}
