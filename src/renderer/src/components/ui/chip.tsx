/*
 * Builds on `Badge` to show a chosen thing with a button that takes it away; the chip keeps no
 * state, so its owner has to drop it when `onRemove` is called.
 */
import { X } from 'lucide-react';
import { cn } from '#page/lib/cn.ts';
import { Badge, type BadgeProps } from './badge.tsx';

interface ChipProps extends BadgeProps {
  /** Names the button: what is taken away. */
  removeLabel: string;
  onRemove: () => void;
  /**
   * Reaches the remove button alone: the label is not dimmed with it.
   */
  disabled?: boolean;
}

/** One of several chosen things, which can be taken away again. */
export function Chip({ removeLabel, onRemove, disabled, className, children, ...props }: ChipProps) {
  // `props` come after `variant`, so a caller's own variant replaces `secondary`.
  return (
    <Badge variant="secondary" className={cn('h-6 min-w-0 shrink gap-0 ps-2.5 pe-0', className)} {...props}>
      <span className="min-w-0 truncate">{children}</span>
      <button
        type="button"
        aria-label={removeLabel}
        title={removeLabel}
        disabled={disabled}
        className="grid size-6 shrink-0 cursor-default place-items-center rounded-full text-icon-muted hover:text-foreground disabled:pointer-events-none disabled:opacity-50"
        onClick={onRemove}
      >
        <X aria-hidden className="size-3" />
      </button>
    </Badge>
  );
}
