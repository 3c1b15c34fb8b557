/*
 * Draws a button for another try that stays disabled while `useCountdown` has seconds left until
 * `until`, and shows them in place of its usual label.
 */
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useCountdown } from '#page/lib/hooks/use-countdown.ts';

interface RetryButtonProps extends Pick<ButtonProps, 'size' | 'variant' | 'disabled' | 'className'> {
  /** The backend refuses another try until then, in milliseconds. */
  until?: number;
  /**
   * The result is dropped, so a promise returned here must handle its own rejection.
   */
  onClick: () => unknown;
}

/** Stands beside what failed. */
export function RetryButton({
  until = 0,
  disabled,
  size = 'xs',
  variant = 'outline',
  className,
  onClick,
}: RetryButtonProps) {
  const { t } = useTranslation();
  // The caller's `disabled` holds regardless of the countdown, so its end alone doesn't free the
  // button.
  const left = useCountdown(until);
  return (
    <Button
      size={size}
      variant={variant}
      className={cn('tabular-nums', className)}
      disabled={disabled || left > 0}
      onClick={() => void onClick()}
    >
      {left > 0 ? t('modelMaintenance.retryAfter', { seconds: left }) : t('common.retry')}
    </Button>
  );
}
