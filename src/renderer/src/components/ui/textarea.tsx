/*
 * A text area that grows with its content from 4rem up; what `useFieldLock` returns is spread last
 * and wins over the caller's props.
 */
import type { ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';
import { fieldLook, useFieldLock } from './input.tsx';

export function Textarea({ className, ...props }: ComponentProps<'textarea'>) {
  return (
    <textarea
      data-slot="textarea"
      dir="auto"
      className={cn(fieldLook, 'block field-sizing-content min-h-16 resize-none py-1.5', className)}
      {...props}
      {...useFieldLock(props)}
    />
  );
}
