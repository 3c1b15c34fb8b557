/*
 * Joins a pill-shaped trigger and the popover it opens. The open state is held here, and `content`
 * is called with a function that clears it, so a choice in the panel can close the panel. Colours
 * come from `tones`, with the caller's `className` merged after them.
 */
import type { ComponentProps, ReactNode } from 'react';
import { useState } from 'react';
import { cn } from '#page/lib/cn.ts';
import { Popover, PopoverContent, PopoverTrigger } from './ui/popover.tsx';

/** Whether the setting is the thing's own, follows something else, or stands out. */
const tones = {
  default: 'bg-secondary text-secondary-foreground',
  muted: 'text-muted-foreground hover:bg-muted hover:text-foreground',
  accent: 'bg-message-surface text-primary-ink [&>svg]:text-current',
};

/**
 * Placement props go to the panel untouched; when left out they are undefined.
 */
interface ChipPopoverProps extends Pick<ComponentProps<typeof PopoverContent>, 'side' | 'align' | 'sideOffset'> {
  /**
   * Names both the chip and its panel, and serves as the chip's tooltip. As an `aria-label` it
   * replaces the chip's content for screen readers, so a value shown in `children` is heard only
   * if the label contains it too.
   */
  label: string;
  icon?: ReactNode;
  tone?: keyof typeof tones;
  disabled?: boolean;
  /** Of the chip. */
  className?: string;
  /**
   * The visible text, cut off when too long; without it the chip shows its icon alone.
   */
  children?: ReactNode;
  /** What opens; it may close itself. */
  content: (close: () => void) => ReactNode;
}

/** A setting in the shape of a small pill, which opens its choices. */
export function ChipPopover({
  label,
  icon,
  tone = 'default',
  disabled,
  className,
  children,
  content,
  side,
  align,
  sideOffset,
}: ChipPopoverProps) {
  // Controlled rather than left to the popover, because `content` needs a way to close it. Clicks
  // and dismissals arrive through `onOpenChange` and set the same state.
  const [open, setOpen] = useState(false);
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        type="button"
        data-slot="chip"
        aria-label={label}
        title={label}
        disabled={disabled}
        className={cn(
          'inline-flex h-6 max-w-full min-w-6 cursor-default items-center gap-1 rounded-full px-2 text-xs font-medium transition-colors select-none',
          'aria-expanded:bg-[color-mix(in_oklab,var(--secondary),var(--foreground)_10%)] aria-expanded:text-foreground disabled:pointer-events-none disabled:opacity-50',
          '[&>svg]:size-3.5 [&>svg]:text-icon-muted',
          tones[tone],
          className,
        )}
      >
        {icon}
        {children && (
          <span dir="auto" className="min-w-0 truncate">
            {children}
          </span>
        )}
      </PopoverTrigger>
      <PopoverContent
        side={side}
        align={align}
        sideOffset={sideOffset}
        aria-label={label}
        className="max-h-[min(28rem,var(--available-height))] min-w-52 gap-2 p-1.5"
      >
        {content(() => setOpen(false))}
      </PopoverContent>
    </Popover>
  );
}
