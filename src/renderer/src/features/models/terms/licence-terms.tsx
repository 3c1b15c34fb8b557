/*
 * Turns the state of one licence query into an error callout, the terms or a loading line.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { Callout } from '#page/components/ui/callout.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { ModelLicenceDetails } from '#shared/wire/model-terms.ts';
import { ModelLicenceView } from './licence-view.tsx';

export function TermsFailed() {
  const { t } = useTranslation();
  return <Callout tone="error" title={t('modelLicense.detailsFailed')} />;
}

/** The terms of one model as soon as they are there. */
export function LicenceTerms({ query: { data, isError } }: { query: UseQueryResult<ModelLicenceDetails> }) {
  const { t } = useTranslation();
  // Comes before the data on purpose of order: a query whose refetch failed can still hold its
  // earlier data, and then the error shows instead of those terms.
  if (isError) return <TermsFailed />;
  if (data) return <ModelLicenceView details={data} />;
  return (
    <p role="status" className="flex items-center gap-2 text-muted-foreground">
      <Spinner />
      {t('common.loading')}
    </p>
  );
}
