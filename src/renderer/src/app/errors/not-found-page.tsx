/*
 * Shows a title bar, a short explanation and a link to the home page, and holds no state of its
 * own. It returns a fragment, so whatever renders it has to supply the column in which the flex-1
 * body can grow.
 */
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { Compass } from 'lucide-react';
import { buttonVariants } from '#page/components/ui/button.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';

export function NotFoundPage() {
  const { t } = useTranslation();
  return (
    <>
      <WorkspaceHeader>
        <h1>{t('app.not_found_title')}</h1>
      </WorkspaceHeader>
      <div className="grid flex-1 place-content-center justify-items-center gap-3 p-6 text-center">
        <Compass aria-hidden className="size-5 text-icon-muted" />
        <p className="text-muted-foreground">{t('app.not_found_body')}</p>
        <PageLink to="/" className={buttonVariants({ variant: 'outline', size: 'sm' })}>
          {t('nav.home')}
        </PageLink>
      </div>
    </>
  );
}
