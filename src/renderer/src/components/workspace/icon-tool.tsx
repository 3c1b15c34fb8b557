import type { ReactNode } from 'react';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { cn } from '#page/lib/cn.ts';

/** A quiet tool: most often an icon alone, whose name shows beside it under the pointer or with the focus. */
export function IconTool({
  label,
  hint = label,
  className,
  ...props
}: Omit<ButtonProps, 'aria-label'> & { label: string; hint?: ReactNode }) {
  return (
    <Tooltip>
      <TooltipTrigger
        render={
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={label}
            className={cn('text-muted-foreground hover:text-foreground aria-expanded:bg-transparent', className)}
            {...props}
          />
        }
      />
      <TooltipContent side="bottom">{hint}</TooltipContent>
    </Tooltip>
  );
}
