import { useEffect, useState } from 'react';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';

interface RetryButtonProps extends Pick<ButtonProps, 'size' | 'variant'> {
  /** How long the backend refuses another try. */
  seconds: number;
  disabled?: boolean;
  onClick: () => void;
}

/** The seconds left of a wait. Counted here, because nobody asks the backend while nothing is downloading. */
function useCountdown(seconds: number): number {
  const [left, setLeft] = useState(seconds);
  useEffect(() => {
    if (seconds <= 0) return;
    const deadline = Date.now() + seconds * 1000;
    const timer = setInterval(() => {
      const now = Math.max(0, Math.ceil((deadline - Date.now()) / 1000));
      setLeft(now);
      if (now === 0) clearInterval(timer);
    }, 1000);
    return () => clearInterval(timer);
  }, [seconds]);
  return left;
}

function WaitingButton({ seconds, disabled, size = 'xs', variant = 'outline', onClick }: RetryButtonProps) {
  const { t } = useTranslation();
  const left = useCountdown(seconds);
  return (
    <Button size={size} variant={variant} className="tabular-nums" disabled={disabled || left > 0} onClick={onClick}>
      {left > 0 ? t('modelMaintenance.retryAfter', { seconds: left }) : t('common.retry')}
    </Button>
  );
}

export function RetryButton(props: RetryButtonProps) {
  return <WaitingButton key={props.seconds} {...props} />;
}
