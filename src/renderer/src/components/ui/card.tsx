/*
 * Lays out a bordered panel and its parts, which share one measure, the CSS variable
 * `--card-space`. The card sets it and uses it for the gaps and the padding above and below;
 * header and content inherit it for their sides. An image placed directly in the card therefore
 * reaches both side edges.
 */
import type { ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';

/**
 * `size` works only through `data-size`: `sm` lowers `--card-space` from 1rem to 0.75rem, and the
 * parts inside follow without a prop of their own.
 */
export function Card({ className, size = 'default', ...props }: ComponentProps<'div'> & { size?: 'default' | 'sm' }) {
  return (
    <div
      data-slot="card"
      data-size={size}
      className={cn(
        'flex flex-col gap-(--card-space) overflow-hidden rounded-lg border bg-card py-(--card-space) text-sm text-card-foreground [--card-space:1rem] data-[size=sm]:[--card-space:0.75rem] has-[>img:first-child]:pt-0',
        className,
      )}
      {...props}
    />
  );
}

export function CardHeader({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="card-header"
      className={cn(
        'grid auto-rows-min items-start gap-1 px-(--card-space) has-data-[slot=card-description]:grid-rows-[auto_auto]',
        className,
      )}
      {...props}
    />
  );
}

export function CardTitle({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="card-title" className={cn('text-sm font-medium', className)} {...props} />;
}

export function CardDescription({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="card-description" className={cn('text-xs text-muted-foreground', className)} {...props} />;
}

export function CardContent({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="card-content" className={cn('px-(--card-space)', className)} {...props} />;
}
