/*
 * Gives the composer's settings panels one common frame: a heading with an optional caption, an
 * optional reset button, and the settings as children. It holds no state; the caller owns the
 * values and decides whether there is anything to reset.
 */
import { RotateCcw } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { PopoverContent, PopoverTitle } from '#page/components/ui/popover.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';

/**
 * The inherited title attribute is taken out, since title is a required heading here. Other props
 * reach PopoverContent after the defaults, so a caller can override side or sideOffset; className
 * is merged with the default width instead.
 */
interface ComposerPopoverProps extends Omit<ComponentProps<typeof PopoverContent>, 'title'> {
  title: string;
  caption?: string;
  /** Puts everything in the panel back; absent where there is nothing to put back. */
  onReset?: (() => void) | undefined;
  resetLabel?: string;
  /**
   * Has an effect just when onReset is given, as there is no button without it.
   */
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
  // Serves as both the accessible name and the tooltip, because the button shows nothing but an
  // icon.
  const label = resetLabel ?? t('clone.reset_overrides');
  return (
    <PopoverContent side="top" sideOffset={10} className={cn('w-105', className)} {...props}>
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <PopoverTitle>{title}</PopoverTitle>
          {caption && <p className="text-xs text-muted-foreground">{caption}</p>}
        </div>
        {onReset && (
          <Button
            variant="ghost"
            size="icon-xs"
            className="-my-0.5 flush-end text-muted-foreground hover:text-foreground"
            aria-label={label}
            title={label}
            disabled={resetDisabled}
            onClick={onReset}
          >
            <RotateCcw />
          </Button>
        )}
      </div>
      {children}
    </PopoverContent>
  );
}
