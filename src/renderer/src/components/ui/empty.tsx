import type { ComponentProps, ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

/** A list with nothing in it: an icon, one sentence and the one action, if there is one. */
export function Empty({ icon, className, children, ...props }: ComponentProps<'div'> & { icon: ReactNode }) {
  return (
    <div
      data-slot="empty"
      className={cn(
        'grid justify-items-center gap-2 px-4 py-10 text-center text-muted-foreground [&>svg]:size-5',
        className,
      )}
      {...props}
    >
      {icon}
      {children}
    </div>
  );
}
