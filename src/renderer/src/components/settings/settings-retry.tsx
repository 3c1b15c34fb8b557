/*
 * Draws an error row with a retry button and, if given, the reason. The title follows
 * `ownerAwayStore`: while it holds a truthy value a message of its own replaces the general error,
 * and the row redraws when the store changes.
 */
import { useStore } from 'zustand';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { ownerAwayStore } from '#page/lib/owner-away.ts';

interface SettingsRetryProps {
  reason?: string | undefined;
  onRetry: () => unknown;
}

/** The row that tells of a failed action or reading, and reads everything again. */
export function SettingsRetry({ reason, onRetry }: SettingsRetryProps) {
  const { t } = useTranslation();
  const away = useStore(ownerAwayStore);
  return (
    <Callout
      asRow
      tone="error"
      title={t(away ? 'network.pin_away' : 'common.error')}
      actions={<RetryButton onClick={onRetry} />}
    >
      {reason}
    </Callout>
  );
}
