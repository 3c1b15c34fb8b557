import type { ComponentProps, ReactNode } from 'react';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { cn } from '#page/lib/cn.ts';

interface LibraryRowProps extends ComponentProps<'button'> {
  chosen: boolean;
  /** Tells whose tools they are to those who come upon them by ear. */
  whose: string;
  /** Small buttons that take the row's end while it is pointed at, holds the focus or has one of them at work. */
  tools: ReactNode;
  /** Of several lines, with the tools beside the first. */
  tall?: boolean;
}

/** Leaves a row's end to its tools for as long as they show. */
export const besideTools =
  'touch:pe-(--tools) group-has-focus-visible:pe-(--tools) group-has-data-active:pe-(--tools) group-hover:pe-(--tools)';

/** With a touch screen a narrow list has no room for both in one line: the tools stand below the words. */
const aboveTools = 'touch:@max-[14rem]:h-auto touch:@max-[14rem]:pe-2! touch:@max-[14rem]:pt-1 touch:@max-[14rem]:pb-8';

/** One voice or take: the whole row chooses it. */
export function LibraryRow({ chosen, whose, tools, tall = false, className, ...props }: LibraryRowProps) {
  return (
    <div className="pointable group @container relative">
      <button
        type="button"
        aria-pressed={chosen}
        className={cn(
          listRow,
          'group-hover:bg-sidebar-row-hover group-hover:aria-pressed:bg-sidebar-row-selected focus-visible:-outline-offset-2',
          tall ? 'h-full items-start gap-3 p-3' : ['h-9', besideTools, aboveTools],
          className,
        )}
        {...props}
      />
      <div
        role="group"
        aria-label={whose}
        className={cn(
          'absolute end-2 flex items-center on-pointing',
          tall ? 'top-3' : 'inset-y-0 touch:@max-[14rem]:top-auto touch:@max-[14rem]:bottom-1',
        )}
      >
        {tools}
      </div>
    </div>
  );
}

/** One of them. */
export const RowTool = ({ label, ...props }: Omit<ButtonProps, 'aria-label' | 'title'> & { label: string }) => (
  <Button variant="ghost" size="icon-xs" aria-label={label} title={label} {...props} />
);
