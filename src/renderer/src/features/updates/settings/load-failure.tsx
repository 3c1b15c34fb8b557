import { RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';

/** Stands in the place of what could not be loaded, and loads it again. `children`: another way to it. */
export function LoadFailure({
  title,
  onRetry,
  children,
}: {
  title: string;
  onRetry: () => unknown;
  children?: ReactNode;
}) {
  const { t } = useTranslation();
  return (
    <Callout
      asRow
      tone="error"
      title={title}
      actions={
        <>
          {children}
          <Button size="sm" variant="outline" onClick={() => void onRetry()}>
            <RefreshCw aria-hidden />
            {t('updates.retry_load')}
          </Button>
        </>
      }
    />
  );
}
