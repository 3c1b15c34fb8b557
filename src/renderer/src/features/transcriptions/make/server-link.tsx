import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';

const SERVER = '/settings/models/asr';

/** Leads to where a server is connected that knows more words than the backend. */
export function ServerLink() {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  if (!hasPage(SERVER)) return null;
  return (
    <Button variant="outline" size="sm" render={<PageLink to={SERVER} hash="asr-openai-compat-url" />}>
      {t('settings.asr_compat_title')}
    </Button>
  );
}
