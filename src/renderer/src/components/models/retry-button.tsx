/*
 * Renders a retry button that stays locked while a countdown runs and shows the seconds left in
 * place of its usual label.
 */
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useCountdown } from '#page/lib/hooks/use-countdown.ts';

interface RetryButtonProps extends Pick<ButtonProps, 'size' | 'variant'> {
  /** How long the backend refuses another try. */
  seconds: number;
  /**
   * Locks the button even after the countdown has ended.
   */
  disabled?: boolean;
  onClick: () => void;
}

export function RetryButton({ seconds, disabled, size = 'xs', variant = 'outline', onClick }: RetryButtonProps) {
  const { t } = useTranslation();
  // Label and lock both depend on this value, so they change together when it reaches 0.
  const left = useCountdown(seconds);
  return (
    <Button size={size} variant={variant} className="tabular-nums" disabled={disabled || left > 0} onClick={onClick}>
      {left > 0 ? t('modelMaintenance.retryAfter', { seconds: left }) : t('common.retry')}
    </Button>
  );
}
