import { useTranslation } from '#page/i18n/index.ts';
import type { ActionFailure } from '#page/lib/hooks/use-one-action.ts';

interface FailureNoteProps {
  failure: ActionFailure | undefined;
  /** What didn't work, where more is known than that something went wrong. */
  title?: string;
}

/** Says in few words, beside what was pressed, that it didn't work, and why. */
export function FailureNote({ failure, title }: FailureNoteProps) {
  const { t } = useTranslation();
  if (!failure) return null;
  const what = title ?? t('common.error');
  return (
    <div role="alert" className="text-xs wrap-anywhere text-destructive-foreground">
      <p>{what}</p>
      {failure.reason !== what && <p>{failure.reason}</p>}
    </div>
  );
}
