/*
 * A switch whose track and thumb are sized through `data-size`, which the thumb reads from the
 * track by way of the `group/switch` name.
 */
import { Switch as BaseSwitch } from '@base-ui/react/switch';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';

export function Switch({
  className,
  size = 'default',
  ...props
}: Styled<BaseSwitch.Root.Props> & { size?: 'default' | 'sm' }) {
  // The thumb keeps 2px from the track on every side. By default it is 16.6 - 4 = 12.6px wide, so
  // it starts at 13.4px when on: 13.4 + 12.6 = 26 of 28px. For `sm` it is 12 + 10 = 22 of 24px.
  // Change these together. The `after` layer widens the area that takes clicks.
  return (
    <BaseSwitch.Root
      data-slot="switch"
      data-size={size}
      className={cn(
        'group/switch relative inline-flex shrink-0 rounded-full bg-input transition-colors data-checked:bg-primary',
        'data-[size=default]:h-[16.6px] data-[size=default]:w-[28px] data-[size=sm]:h-[14px] data-[size=sm]:w-[24px]',
        'forced-colors:bg-[CanvasText] forced-colors:data-checked:bg-[Highlight]',
        'after:absolute after:-inset-x-3 after:-inset-y-2',
        'data-disabled:cursor-not-allowed data-disabled:opacity-50 aria-invalid:outline-2 aria-invalid:outline-destructive',
        className,
      )}
      {...props}
    >
      <BaseSwitch.Thumb
        data-slot="switch-thumb"
        className={cn(
          'pointer-events-none absolute start-[2px] top-[2px] aspect-square h-[calc(100%-4px)] rounded-full bg-white forced-colors:bg-[Canvas] shadow-[0_1px_2px_rgb(0_0_0/0.25)] transition-[inset-inline-start]',
          'group-data-[size=default]/switch:data-checked:start-[13.4px] group-data-[size=sm]/switch:data-checked:start-[12px]',
        )}
      />
    </BaseSwitch.Root>
  );
}
