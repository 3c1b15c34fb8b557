/*
 * Shows a spinner and a loading text in an output element, which screen readers treat as a status.
 */
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';

export function LoadingReference() {
  const { t } = useTranslation();
  return (
    <output className="flex min-h-60 flex-1 items-center justify-center gap-2 text-muted-foreground">
      <Spinner />
      {t('common.loading')}
    </output>
  );
}
