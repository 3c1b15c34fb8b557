import { Progress as BaseProgress } from '@base-ui/react/progress';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';

/** Children, such as a label and the amount in words, stand above the bar. Without a value the bar is full and pulses. */
export function Progress({ className, value, children, ...props }: Styled<BaseProgress.Root.Props>) {
  return (
    <BaseProgress.Root
      data-slot="progress"
      value={value}
      // The library's own words for a bar without a value are English.
      getAriaValueText={(text) => text}
      className={cn('flex w-full flex-wrap items-center gap-x-2 gap-y-2', className)}
      {...props}
    >
      {children}
      <BaseProgress.Track data-slot="progress-track" className="h-1 w-full overflow-hidden rounded-full bg-secondary">
        <BaseProgress.Indicator
          data-slot="progress-indicator"
          className="h-full rounded-full bg-primary forced-colors:bg-[Highlight] transition-[width] duration-200 ease-linear data-indeterminate:w-full data-indeterminate:animate-pulse"
        />
      </BaseProgress.Track>
    </BaseProgress.Root>
  );
}

export function ProgressLabel({ className, ...props }: Styled<BaseProgress.Label.Props>) {
  return <BaseProgress.Label className={cn('min-w-0 flex-1 truncate font-medium', className)} {...props} />;
}
