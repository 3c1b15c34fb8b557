/*
 * Shows one translated line behind a check mark that is hidden from screen readers; the caller's
 * `className` joins its layout classes.
 */
import { Check } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';

export function WorksWith({ className }: { className?: string }) {
  const { t } = useTranslation();
  return (
    <p className={cn('flex items-center gap-1.5', className)}>
      <Check aria-hidden className="size-3.5 shrink-0 text-success" />
      {t('integrationCatalog.worksWith')}
    </p>
  );
}
