import type { HTMLAttributes } from 'react';
import { cn } from '#page/lib/cn.ts';

interface ResizeHandleProps extends HTMLAttributes<HTMLDivElement> {
  label: string;
  /** Of the pane: its inner edge is at the end where the pane stands at the page's start. */
  edge?: 'start' | 'end';
}

/** The inner edge of a pane; takes the separator's properties from `usePaneResize`. */
export function ResizeHandle({ label, edge = 'end', ...props }: ResizeHandleProps) {
  return (
    <div
      aria-label={label}
      className={cn(
        'absolute inset-y-0 z-10 w-2 cursor-col-resize touch-none after:absolute after:inset-y-0 after:start-[3px] after:w-px hover:after:bg-input focus-visible:outline-none focus-visible:after:w-0.5 focus-visible:after:bg-ring active:after:bg-ring',
        edge === 'end' ? '-end-1' : '-start-1',
      )}
      {...props}
    />
  );
}
