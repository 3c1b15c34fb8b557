/*
 * Says that a named thing is unavailable and links to the page where it can be installed.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import type { ComponentProps } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';

/** Something that a dub could use and that isn't there, with the way to it. */
export function MissingPart({ name, page }: { name: string; page: ComponentProps<typeof PageLink>['to'] }) {
  const { t } = useTranslation();
  // The link is left out where the given page doesn't exist in this app, so nobody is sent
  // nowhere; the message itself stays.
  const { hasPage } = usePages();
  return (
    <p className="flex flex-wrap items-baseline gap-x-2 text-xs text-muted-foreground">
      {joinFacts([name, t('modelSettings.unavailable')])}
      {hasPage(page) && (
        <PageLink to={page} className="rounded-sm text-primary-ink hover:underline">
          {t('modelMaintenance.install')}
        </PageLink>
      )}
    </p>
  );
}
