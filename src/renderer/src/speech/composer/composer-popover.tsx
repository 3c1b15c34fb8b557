import { RotateCcw } from 'lucide-react';
import { useRef, type ComponentProps, type ReactNode } from 'react';
import { PopoverContent, PopoverTitle } from '#page/components/ui/popover.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';

interface ComposerPopoverProps extends Omit<ComponentProps<typeof PopoverContent>, 'title'> {
  title: string;
  caption?: string;
  /** Puts everything in the panel back; absent where there is nothing to put back. */
  onReset?: (() => void) | undefined;
  resetLabel?: string;
  resetDisabled?: boolean;
  children: ReactNode;
}

/** The panel above a button of the composer: title, the way back to the defaults, and the settings. */
export function ComposerPopover({
  title,
  caption,
  onReset,
  resetLabel,
  resetDisabled,
  className,
  children,
  ...props
}: ComposerPopoverProps) {
  const { t } = useTranslation();
  const panel = useRef<HTMLDivElement>(null);
  return (
    <PopoverContent
      ref={panel}
      // The first control would be the one that wipes all the others.
      initialFocus={panel}
      side="top"
      sideOffset={10}
      className={cn('w-105', className)}
      {...props}
    >
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <PopoverTitle>{title}</PopoverTitle>
          {caption && <p className="text-xs text-muted-foreground">{caption}</p>}
        </div>
        {onReset && (
          <IconTool
            label={resetLabel ?? t('clone.reset_overrides')}
            size="icon-xs"
            className="-my-0.5 flush-end"
            disabled={resetDisabled}
            onClick={onReset}
          >
            <RotateCcw />
          </IconTool>
        )}
      </div>
      {children}
    </PopoverContent>
  );
}
