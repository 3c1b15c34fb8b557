import { FileText, Mic } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';

/** Stands in the place of a transcript when a search finds none. */
export function NothingFound() {
  const { t } = useTranslation();
  return (
    <section className="grid gap-2 py-6">
      <FileText aria-hidden className="size-5 text-icon-muted" />
      <h2 className="text-lg font-semibold">{t('transcriptions.empty_search_title')}</h2>
      <p className="text-muted-foreground">{t('transcriptions.empty_search_desc')}</p>
    </section>
  );
}

/** The page before the first transcript. */
export function NoTranscripts() {
  const { t } = useTranslation();
  return (
    <section className="grid gap-2 py-6">
      <Mic aria-hidden className="size-5 text-icon-muted" />
      <h2 className="text-lg font-semibold">{t('transcriptions.empty_title')}</h2>
      <p className="text-muted-foreground">{t('transcriptions.empty_desc')}</p>
    </section>
  );
}
