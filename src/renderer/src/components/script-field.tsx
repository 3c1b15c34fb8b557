import type { ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';

/** Words that will be spoken: text on the page without a box. The bar at its start shows that it has the focus. */
export function ScriptField({
  boxClassName,
  className,
  ...props
}: ComponentProps<'textarea'> & {
  /** Of the box that the bar stands beside. */
  boxClassName?: string;
}) {
  return (
    <div
      data-slot="script-field"
      className={cn(
        'relative has-focus:before:absolute has-focus:before:inset-y-0 has-focus:before:-start-4 has-focus:before:w-0.5 has-focus:before:rounded-[1px] has-focus:before:bg-ring',
        boxClassName,
      )}
    >
      <textarea
        dir="auto"
        spellCheck
        className={cn(
          'block field-sizing-content min-h-8 w-full resize-none bg-transparent text-lg text-page-start caret-primary outline-none placeholder:text-placeholder disabled:text-muted-foreground',
          className,
        )}
        {...props}
      />
    </div>
  );
}
