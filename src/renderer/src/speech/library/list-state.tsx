import type { UseQueryResult } from '@tanstack/react-query';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Skeleton } from '#page/components/ui/skeleton.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { cn } from '#page/lib/cn.ts';

interface ListStateProps {
  query: UseQueryResult<unknown>;
  /** How many it is likely to have. */
  rows?: number;
  className?: string;
}

/** What a list shows before it has anything: that it loads, or why it could not. */
export function ListState({ query, rows = 4, className }: ListStateProps) {
  const { t } = useTranslation();
  if (query.isError)
    return (
      <div role="alert" className="my-6 grid justify-items-center gap-2 px-2 text-center wrap-anywhere">
        <p className="text-muted-foreground">{describeError(query.error)}</p>
        <RetryButton variant="ghost" size="sm" onClick={query.refetch} />
      </div>
    );
  return (
    <output className={cn('grid gap-0.5', className)}>
      <span className="sr-only">{t('preferences.loading')}</span>
      {Array.from({ length: rows }, (_, row) => (
        <Skeleton key={row} className="h-9" />
      ))}
    </output>
  );
}
