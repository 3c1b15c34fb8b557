import { ExternalLink } from '#page/components/external-link.tsx';
import { ReportBug } from '#page/components/report/report-bug.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { urlFor } from '#page/lib/failure/docs-links.ts';
import { classifyError } from '#page/lib/failure/error-class.ts';
import { buildIssueSearchUrl } from '#page/lib/report/issue-address.ts';

/** Lead to what the guides say about an error, to its makers, and to others who have met it. */
export function ErrorLinks({ error }: { error: unknown }) {
  const { t } = useTranslation();
  const named = (error as { errorClass?: string } | null)?.errorClass;
  return (
    <>
      <ExternalLink href={urlFor(named ?? classifyError(error))}>{t('errors.openDocs')}</ExternalLink>
      <ReportBug error={error} />
      <ExternalLink href={buildIssueSearchUrl(error)}>{t('errors.searchIssues')}</ExternalLink>
    </>
  );
}
