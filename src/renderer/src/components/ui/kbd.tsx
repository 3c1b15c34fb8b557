/*
 * Draws key names as small caps, alone or in a row. The remaining props are spread after the fixed
 * attributes, so a caller can replace any of those, such as `dir`.
 */
import type { ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';

/**
 * The cap adapts to its surroundings: in a tooltip it takes the text colour there, and under an
 * ancestor with `data-variant="default"` it swaps its ground for an outline.
 */
export function Kbd({ className, ...props }: ComponentProps<'kbd'>) {
  return (
    <kbd
      data-slot="kbd"
      className={cn(
        'pointer-events-none inline-grid h-[20px] min-w-[20px] place-items-center rounded-[4px] bg-muted px-1 font-sans text-[0.6875rem] leading-none font-medium text-muted-foreground select-none',
        'in-data-[slot=tooltip-content]:bg-background/20 in-data-[slot=tooltip-content]:text-current',
        'in-data-[variant=default]:bg-transparent in-data-[variant=default]:text-current in-data-[variant=default]:shadow-[inset_0_0_0_1px_color-mix(in_oklab,currentColor_40%,transparent)]',
        className,
      )}
      {...props}
    />
  );
}

/** Keys are read from left to right in every language. */
export function KbdGroup({ className, ...props }: ComponentProps<'span'>) {
  return <span data-slot="kbd-group" dir="ltr" className={cn('inline-flex gap-[3px]', className)} {...props} />;
}
