/*
 * Draws a search input with an icon over its start, using `label` as both placeholder and
 * accessible name unless the other props, spread last, replace them.
 */
import { Search } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';
import { Input } from './ui/input.tsx';

/**
 * `type` is fixed to search, and `onValueChange` is declared anew as required, with the text
 * alone.
 */
interface SearchFieldProps extends Omit<ComponentProps<typeof Input>, 'type' | 'onValueChange'> {
  label: string;
  onValueChange: (text: string) => void;
}

/** Narrows the list below it. */
export function SearchField({ label, className, ...props }: SearchFieldProps) {
  return (
    <div className="relative">
      <Search aria-hidden className="pointer-events-none absolute start-2.5 top-2 text-icon-muted" />
      <Input type="search" placeholder={label} aria-label={label} className={cn('ps-8', className)} {...props} />
    </div>
  );
}
