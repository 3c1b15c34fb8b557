import { useEffect, useRef, type ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';
import { scriptDirection } from '#page/lib/format/script-direction.ts';

/** Words that will be spoken: text on the page without a box. The bar at its start shows that it has the focus. */
export function ScriptField({
  boxClassName,
  className,
  ...props
}: ComponentProps<'textarea'> & {
  /** Of the box that the bar stands beside. */
  boxClassName?: string;
}) {
  const box = useRef<HTMLDivElement>(null);
  const turn = () => {
    const field = box.current?.querySelector('textarea');
    const direction = scriptDirection(field?.value ?? '');
    if (field && field.dir !== direction) field.dir = direction;
  };
  useEffect(turn);
  return (
    <div
      ref={box}
      data-slot="script-field"
      onInput={turn}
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
