import type { ComponentProps, ReactNode } from 'react';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { cn } from '#page/lib/cn.ts';

interface LibraryRowProps extends ComponentProps<'button'> {
  chosen: boolean;
  /** Tells whose tools they are to those who come upon them by ear. */
  whose: string;
  /** Small buttons that take the row's end while it is pointed at or holds the focus. */
  tools: ReactNode;
}

/** One voice or take: the whole row chooses it. */
export function LibraryRow({ chosen, whose, tools, className, ...props }: LibraryRowProps) {
  return (
    <div className="group relative">
      <button
        type="button"
        aria-pressed={chosen}
        className={cn(
          listRow,
          'h-9 group-has-focus-visible:pe-(--tools) group-hover:bg-sidebar-row-hover group-hover:pe-(--tools) group-hover:aria-pressed:bg-sidebar-row-selected focus-visible:-outline-offset-2',
          className,
        )}
        {...props}
      />
      <div
        role="group"
        aria-label={whose}
        className="absolute inset-y-0 end-2 flex items-center opacity-0 group-has-focus-visible:opacity-100 group-hover:opacity-100"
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
