/*
 * Lists the recipes of an integration that has no panel of its own, filled in with the backend's
 * current address. Below them it can offer a link to the sharing settings, with the client
 * prepared for the form there.
 */
import { useMemo } from 'react';
import type { IntegrationEntry } from '#shared/config/integrations/catalogue.ts';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { prepareClient } from '#page/lib/prepared-client.ts';
import type { IntegrationSetup } from '../setups/setup.ts';
import { RecipeBlock } from './recipe-block.tsx';

/** What to paste where, with the address at which the backend is now. */
export function Recipes({ entry, setup }: { entry: IntegrationEntry; setup: IntegrationSetup }) {
  const { t } = useTranslation();
  const { baseUrl } = useBackendStatus();
  // Built again when the address or the language changes, so that what is copied doesn't point to
  // an old address. A setup without recipes gives undefined and leads to the "unavailable" text;
  // an empty list would show neither.
  const recipes = useMemo(() => setup.recipes?.(baseUrl, t), [setup, baseUrl, t]);
  // clientId has three cases: undefined hides the button, another falsy value shows it but
  // prepares null, and an actual id is prepared together with the entry's name as its label.
  return (
    <section aria-labelledby="integration-setup" className="grid grid-cols-[minmax(0,1fr)] gap-7">
      <h2 id="integration-setup" className="text-base font-semibold">
        {t('integrationCatalog.setupTitle', { name: entry.name })}
      </h2>
      {recipes ? (
        recipes.map((recipe) => <RecipeBlock key={recipe.id} recipe={recipe} />)
      ) : (
        <p className="text-muted-foreground">{t('integrationCatalog.setupUnavailable')}</p>
      )}
      {setup.clientId !== undefined && (
        <Button
          variant="link"
          className="justify-self-start"
          render={<PageLink to="/settings/sharing" hash="sharing-mcp-add" />}
          onClick={() => prepareClient(setup.clientId ? { id: setup.clientId, label: entry.name } : null)}
        >
          {t('integrationCatalog.voiceBindings')}
        </Button>
      )}
    </section>
  );
}
