/*
 * A turning loader icon, hidden from screen readers unless the caller's props say otherwise.
 */
import { LoaderCircle, type LucideProps } from 'lucide-react';
import { cn } from '#page/lib/cn.ts';

export function Spinner({ className, ...props }: LucideProps) {
  return <LoaderCircle aria-hidden className={cn('animate-spin', className)} {...props} />;
}
