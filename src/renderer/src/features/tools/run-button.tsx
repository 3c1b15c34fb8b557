import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import { useRunningSeconds } from '#page/lib/hooks/use-running-seconds.ts';

interface RunButtonProps {
  label: string;
  busy: boolean;
  /** Takes the label's place while it works. */
  busyLabel: string;
  disabled: boolean;
  /** Why it is disabled. */
  reason: string | null;
  /** Without it the button submits its form. */
  onClick?: () => void;
}

/** The one filled button of a tool. It tells how long it has been at work, once that is more than a moment. */
export function RunButton({ label, busy, busyLabel, disabled, reason, onClick }: RunButtonProps) {
  const seconds = useRunningSeconds(busy);
  return (
    <DisabledReason reason={busy ? null : reason}>
      {(description) => (
        <Button
          type={onClick ? 'button' : 'submit'}
          disabled={disabled || busy}
          aria-busy={busy}
          aria-describedby={description}
          onClick={onClick}
        >
          {busy && <Spinner />}
          {busy ? busyLabel : label}
          {busy && seconds > 1 && (
            <span aria-hidden dir="ltr" className="font-mono text-xs tabular-nums">
              {formatClock(seconds)}
            </span>
          )}
        </Button>
      )}
    </DisabledReason>
  );
}
