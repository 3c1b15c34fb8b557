import type { ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';

/** A section's quiet heading: an icon and a text, above the content. */
export function SectionLabel({ className, children, ...props }: ComponentProps<'h2'>) {
  return (
    <h2 className={cn('flex shrink-0 items-center gap-1.5 font-medium text-muted-foreground', className)} {...props}>
      {children}
    </h2>
  );
}
