/*
 * Wraps Base UI's checkbox in the app's look, with one indicator for both the checked and the
 * indeterminate state. Both icons are in the markup, and the root's `data-indeterminate` decides
 * through the `group/checkbox` classes which one shows.
 */
import { Checkbox as BaseCheckbox } from '@base-ui/react/checkbox';
import { Check, Minus } from 'lucide-react';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';

/**
 * The invisible `after` box reaches 0.5rem beyond the small square, so a press just beside it
 * still counts.
 */
export function Checkbox({ className, ...props }: Styled<BaseCheckbox.Root.Props>) {
  return (
    <BaseCheckbox.Root
      data-slot="checkbox"
      className={cn(
        'group/checkbox relative inline-flex size-4 shrink-0 items-center justify-center rounded-[4px] border border-icon-muted bg-card text-primary-foreground transition-colors after:absolute after:-inset-2',
        'data-checked:border-primary data-checked:bg-primary data-indeterminate:border-primary data-indeterminate:bg-primary',
        'data-disabled:cursor-not-allowed data-disabled:opacity-50 aria-invalid:border-destructive',
        className,
      )}
      {...props}
    >
      <BaseCheckbox.Indicator className="[&>svg]:size-3 [&>svg]:stroke-3">
        <Check className="group-data-indeterminate/checkbox:hidden" />
        <Minus className="hidden group-data-indeterminate/checkbox:block" />
      </BaseCheckbox.Indicator>
    </BaseCheckbox.Root>
  );
}
