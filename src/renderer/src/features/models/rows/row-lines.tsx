import type { ComponentProps, ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

interface RowLinesProps extends ComponentProps<'div'> {
  /** The name and its marks. */
  heading: ReactNode;
  /** What stands below the name. */
  summary?: ReactNode;
  /** The id of the name. */
  labelledBy: string;
  /** `RowFacts`, `RowControls` and `RowProgress` in any order and number; each takes its line by itself. */
  children?: ReactNode;
}

/**
 * A row of a list of models. The name shares its line with the facts and the summary with the controls, each line by its
 * own widths; a running download has a line to itself. In a narrow place all of them stand below one another.
 */
export function RowLines({ heading, summary, labelledBy, children, className, ...props }: RowLinesProps) {
  const words = 'min-w-0 flex-[1_1_12rem] @max-md/row:basis-full';
  return (
    <div data-slot="row-lines" className={cn('@container/row', className)} {...props}>
      <div className="flex flex-wrap items-center justify-end gap-x-3 @max-md/row:justify-start">
        <div className={cn('order-1 flex min-h-6 flex-wrap items-center gap-x-3', words)}>{heading}</div>
        <span aria-hidden className="order-3 basis-full" />
        <div className={cn('order-4 text-xs text-muted-foreground', words)}>{summary}</div>
        <div role="group" aria-labelledby={labelledBy} className="contents">
          {children}
        </div>
      </div>
    </div>
  );
}

export const RowFacts = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    className={cn(
      'order-2 flex min-h-6 items-center self-start gap-3 text-xs text-muted-foreground tabular-nums empty:hidden',
      className,
    )}
    {...props}
  />
);

export const RowControls = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    className={cn(
      'order-5 flex min-h-7 items-center gap-1.5 text-xs text-muted-foreground empty:hidden @max-md/row:mt-1',
      // A message needs the whole line.
      'has-data-[slot=callout]:mt-1 has-data-[slot=callout]:basis-full',
      className,
    )}
    {...props}
  />
);

export const RowProgress = ({ className, ...props }: ComponentProps<'div'>) => (
  <div className={cn('order-6 mt-2 basis-full empty:hidden', className)} {...props} />
);
