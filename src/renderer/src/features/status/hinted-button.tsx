import type { ComponentProps } from 'react';
import { listRow } from '#page/components/ui/list-row.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { cn } from '#page/lib/cn.ts';

interface HintedButtonProps extends ComponentProps<'button'> {
  label: string;
  /** An icon alone, as the slim navigation has them. */
  slim: boolean;
}

/** A row of the navigation that opens a panel. Its whole name shows beside it, until the panel takes that place. */
export function HintedButton({ label, slim, className, ...props }: HintedButtonProps) {
  return (
    <Tooltip disabled={String(props['aria-expanded']) === 'true'}>
      <TooltipTrigger
        render={
          <button
            type="button"
            aria-label={label}
            className={cn(
              listRow,
              slim ? 'size-8 min-h-0 justify-center px-0 before:hidden' : 'min-h-8 min-w-0 flex-1',
              className,
            )}
            {...props}
          />
        }
      />
      <TooltipContent side="inline-end">{label}</TooltipContent>
    </Tooltip>
  );
}
