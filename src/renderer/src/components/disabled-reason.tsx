import { useId, useState, type ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from './ui/tooltip.tsx';

interface DisabledReasonProps {
  reason: string | null | undefined;
  className?: string;
  /** Gets the id of the reason, for the control's `aria-describedby`. */
  children: (descriptionId: string | undefined) => ReactNode;
}

/**
 * Says why a control is disabled. The tooltip belongs to a wrapper, because a disabled button ignores the pointer. The
 * wrapper stays while reasons come and go: a control that is made anew loses the focus.
 */
export function DisabledReason({ reason, className, children }: DisabledReasonProps) {
  const id = useId();
  const [pointer, setPointer] = useState<'away' | 'asks' | 'rests'>('away');
  // Whoever has just pressed the button doesn't ask what it would need for another time.
  if (!reason && pointer === 'asks') setPointer('rests');
  return (
    <Tooltip disabled={!reason || pointer === 'rests'}>
      <TooltipTrigger
        data-slot="disabled-reason"
        // Without a box of its own it only knows by the button whether the pointer is still there.
        className={reason ? cn('inline-flex', className) : 'contents *:pointer-events-auto!'}
        onPointerEnter={() => setPointer(reason ? 'asks' : 'rests')}
        onPointerLeave={() => setPointer('away')}
        render={<span />}
      >
        {children(reason ? id : undefined)}
        {reason && (
          <span id={id} className="sr-only">
            {reason}
          </span>
        )}
      </TooltipTrigger>
      <TooltipContent>{reason}</TooltipContent>
    </Tooltip>
  );
}

/** The reason of the first check that blocks, in the order given. */
export const firstReason = (checks: readonly (readonly [blocked: boolean, reason: string])[]): string | null =>
  checks.find(([blocked]) => blocked)?.[1] ?? null;
