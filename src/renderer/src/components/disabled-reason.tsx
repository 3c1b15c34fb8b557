import { useId, type ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from './ui/tooltip.tsx';

interface DisabledReasonProps {
  reason: string | null | undefined;
  className?: string;
  /** Gets the id of the reason, for the control's `aria-describedby`. */
  children: (descriptionId: string | undefined) => ReactNode;
}

/** Says why a control is disabled. The tooltip belongs to a wrapper, because a disabled button ignores the pointer. */
export function DisabledReason({ reason, className, children }: DisabledReasonProps) {
  const id = useId();
  if (!reason) return children(undefined);
  return (
    <Tooltip>
      <TooltipTrigger data-slot="disabled-reason" className={cn('inline-flex', className)} render={<span />}>
        {children(id)}
        <span id={id} className="sr-only">
          {reason}
        </span>
      </TooltipTrigger>
      <TooltipContent>{reason}</TooltipContent>
    </Tooltip>
  );
}

/** The reason of the first check that blocks, in the order given. */
export const firstReason = (checks: readonly (readonly [blocked: boolean, reason: string])[]): string | null =>
  checks.find(([blocked]) => blocked)?.[1] ?? null;
