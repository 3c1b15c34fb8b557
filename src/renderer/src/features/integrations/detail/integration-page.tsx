/*
 * Turns the slug in the route into the page of one integration. The slug has to be known both as a
 * setup and in the catalogue; otherwise a page with a "no matches" text is shown. Head and rail
 * are prepared here and given either to the integration's own panel or to the common layout with
 * recipes.
 */
import { useParams } from '@tanstack/react-router';
import { ArrowLeft } from 'lucide-react';
import { useMemo } from 'react';
import { integrationCatalogue } from '#shared/config/integrations/catalogue.ts';
import { Button } from '#page/components/ui/button.tsx';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { integrationSetup } from '../setups/setups.ts';
import { IntegrationColumns } from './integration-columns.tsx';
import { IntegrationHero } from './integration-hero.tsx';
import { IntegrationRail } from './integration-rail.tsx';
import { panels, type PanelProps } from './panels.ts';
import { Recipes } from './recipes.tsx';

/** One integration, and how to set it up. */
export function IntegrationPage() {
  const { t } = useTranslation();
  // With strict off the parameters are read from whichever route is active, so the slug may be
  // missing. It then becomes an empty string and goes through the same lookup.
  const { slug = '' } = useParams({ strict: false });
  // Keeps the setup the same object between renders, which Recipes relies on: its own memo has the
  // setup as a dependency.
  const setup = useMemo(() => integrationSetup(slug), [slug]);
  // Without a setup the catalogue isn't searched, so a found entry also proves that there is a
  // setup.
  const entry = setup && integrationCatalogue.find((one) => one.slug === slug);
  // Shared by both results below, so the way back is there for an unknown slug too.
  const back = (
    <Button
      variant="ghost"
      size="sm"
      className="mt-5 flush-start text-muted-foreground"
      render={<PageLink to="/integrations" />}
    >
      <ArrowLeft aria-hidden className="rtl:-scale-x-100" />
      {t('common.back')}
    </Button>
  );
  if (!entry)
    return (
      <>
        <WorkspaceHeader>
          <h1>{t('integrationCatalog.title')}</h1>
        </WorkspaceHeader>
        <PageColumn width="wide">
          {back}
          <p className="py-4 text-muted-foreground">{t('common.no_matches')}</p>
        </PageColumn>
      </>
    );

  // A function rather than an element, so that a panel can fill the status and action slots. The
  // common layout calls it with an empty object and gets the plain head.
  const hero: PanelProps['hero'] = (slots) => <IntegrationHero entry={entry} setup={setup} {...slots} />;
  const rail = <IntegrationRail entry={entry} setup={setup} />;
  // Undefined for a slug that has no panel of its own, which selects the recipes.
  const Panel = panels[slug];
  return (
    <>
      <WorkspaceHeader>
        <h1>{entry.name}</h1>
      </WorkspaceHeader>
      <PageColumn width="wide">
        {back}
        {Panel ? (
          <Panel hero={hero} rail={rail} />
        ) : (
          <>
            {hero({})}
            <IntegrationColumns main={<Recipes entry={entry} setup={setup} />} railBottom={rail} />
          </>
        )}
      </PageColumn>
    </>
  );
}
