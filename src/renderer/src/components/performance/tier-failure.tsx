/*
 * Shows an alert with a retry button while the control reports a failure, be it in saving a tier
 * or in reading the profile or the batch jobs; the control's own retry decides which of them to
 * repeat.
 */
import { CircleAlert } from 'lucide-react';
import { RetryButton } from '#page/components/retry-button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { TierControl } from './use-tier-choice.ts';

export function TierFailure({ control: { hasFailed, isSaving, retry } }: { control: TierControl }) {
  const { t } = useTranslation();
  if (!hasFailed) return null;
  return (
    <div role="alert" className="flex items-center gap-1.5 text-xs text-destructive-foreground">
      <CircleAlert aria-hidden className="size-3.5" />
      <span className="min-w-0 flex-1">{t('common.error')}</span>
      <RetryButton variant="ghost" className="flush-end" disabled={isSaving} onClick={retry} />
    </div>
  );
}
