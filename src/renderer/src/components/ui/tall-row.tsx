import type { ComponentProps, ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

interface TallRowProps extends ComponentProps<'div'> {
  selected?: boolean;
  /** A checkbox before the content. Its room is kept while it is hidden. */
  box?: ReactNode;
  /** Shows every row's box: at least one is ticked. */
  selecting?: boolean;
  /** What the row says at its end; its tools take this place under the pointer and with the focus. */
  end?: ReactNode;
  tools?: ReactNode;
  /** Names what the tools belong to. */
  whose?: string;
  /** Has the last place to itself: most often a button that plays. */
  last?: ReactNode;
}

/** A row of a wide list, for things with a second line. */
export function TallRow({
  selected = false,
  box,
  selecting = false,
  end,
  tools,
  whose,
  last,
  className,
  children,
  ...props
}: TallRowProps) {
  return (
    <div
      data-slot="tall-row"
      data-selected={selected || undefined}
      className={cn(
        'pointable group/row flex min-h-14 items-center gap-2.5 @max-[30rem]/workspace:flex-wrap border-b px-2.5 py-1.5 transition-colors hover:bg-muted data-selected:bg-secondary [&>svg]:text-icon-muted',
        className,
      )}
      {...props}
    >
      {box && <span className={cn('flex', !selecting && !selected && 'on-pointing')}>{box}</span>}
      {children}
      {(end || tools) && (
        <span className="ms-auto grid shrink-0 items-center justify-items-end text-xs @max-[30rem]/workspace:order-last @max-[30rem]/workspace:w-full text-muted-foreground tabular-nums *:col-start-1 *:row-start-1 touch:flex touch:gap-2">
          {end && (
            <span
              className={cn(
                'flex items-center gap-1.5',
                // Unseen it still lies above the tools.
                tools &&
                  'pointer-events-none touch:@max-[40rem]/workspace:hidden mouse:group-has-data-popup-open/row:opacity-0 mouse:group-has-focus-visible/row:opacity-0 mouse:group-hover/row:opacity-0',
              )}
            >
              {end}
            </span>
          )}
          {tools && (
            <span role="group" aria-label={whose} className="flex items-center on-pointing">
              {tools}
            </span>
          )}
        </span>
      )}
      {last !== undefined && <span className="flex w-7 shrink-0 justify-center">{last}</span>}
    </div>
  );
}
