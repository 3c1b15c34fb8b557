import { ExternalLink } from '#page/components/external-link.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { urlFor } from '#page/lib/failure/docs-links.ts';
import { classifyError } from '#page/lib/failure/error-class.ts';

/** Leads to what the guides say about an error. */
export function GuideLink({ error }: { error: unknown }) {
  const { t } = useTranslation();
  const named = (error as { errorClass?: string } | null)?.errorClass;
  return <ExternalLink href={urlFor(named ?? classifyError(error))}>{t('errors.openDocs')}</ExternalLink>;
}
