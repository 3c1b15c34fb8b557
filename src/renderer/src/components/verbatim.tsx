import type { ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';

/** What a program has said or wants to be told, word for word; a long text scrolls in its place. */
export const Verbatim = ({ className, ...props }: ComponentProps<'pre'>) => (
  <pre
    dir="auto"
    className={cn(
      'max-h-32 overflow-y-auto rounded-md bg-code-background p-2 font-mono text-xs wrap-anywhere whitespace-pre-wrap text-code-foreground',
      className,
    )}
    {...props}
  />
);
