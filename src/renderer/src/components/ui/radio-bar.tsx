import { Radio } from '@base-ui/react/radio';
import { RadioGroup } from '@base-ui/react/radio-group';
import { use, useMemo } from 'react';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';
import { ToggleGroupContext } from './toggle-group.tsx';
import { toggleVariants } from './toggle.tsx';

/** One of a few short choices, side by side: one stop for Tab, and always one of them holds. `plain` is for icons. */
export function RadioBar<Value>({
  variant = 'segmented',
  className,
  ...props
}: Styled<RadioGroup.Props<Value>> & { variant?: 'segmented' | 'plain' }) {
  const look = useMemo(
    () =>
      ({
        variant: variant === 'plain' ? 'default' : variant,
        size: variant === 'plain' ? 'sm' : 'default',
        spacing: 0,
        orientation: 'horizontal',
      }) as const,
    [variant],
  );
  return (
    <ToggleGroupContext value={look}>
      <RadioGroup
        data-slot="radio-bar"
        className={cn(
          'flex gap-0.5',
          variant === 'segmented' && 'h-8 max-w-full rounded-md bg-muted p-[3px]',
          className,
        )}
        {...props}
      />
    </ToggleGroupContext>
  );
}

export function RadioBarItem({ className, ...props }: Styled<Radio.Root.Props>) {
  const { variant, size } = use(ToggleGroupContext);
  return (
    <Radio.Root
      data-slot="radio-bar-item"
      className={toggleVariants({ variant, size, className })}
      // The look is that of toggles, whose mark is another.
      render={(attributes, { checked }) => <span {...attributes} data-pressed={checked ? '' : undefined} />}
      {...props}
    />
  );
}
