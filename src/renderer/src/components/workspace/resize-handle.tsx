import type { HTMLAttributes } from 'react';
import { cn } from '#page/lib/cn.ts';

interface ResizeHandleProps extends HTMLAttributes<HTMLDivElement> {
  label: string;
  /** Of the pane: its inner edge is at the end where the pane stands at the page's start. */
  edge?: 'start' | 'end' | 'top';
}

const EDGES = {
  start:
    'inset-y-0 -start-1 w-2 cursor-col-resize after:inset-y-0 after:start-[3px] after:w-px focus-visible:after:w-0.5',
  end: 'inset-y-0 -end-1 w-2 cursor-col-resize after:inset-y-0 after:start-[3px] after:w-px focus-visible:after:w-0.5',
  // A short grip: the whole edge is as long as the page.
  top: 'inset-x-0 -top-1 h-2 cursor-row-resize after:inset-x-0 after:top-0.5 after:mx-auto after:h-1 after:w-9 after:rounded-full',
};

/** The inner edge of a pane; takes the separator's properties from `usePaneResize`. */
export function ResizeHandle({ label, edge = 'end', className, ...props }: ResizeHandleProps) {
  return (
    <div
      aria-label={label}
      className={cn(
        'absolute z-10 touch-none select-none after:absolute hover:after:bg-input focus-visible:outline-none focus-visible:after:bg-ring active:after:bg-ring',
        EDGES[edge],
        className,
      )}
      {...props}
    />
  );
}
