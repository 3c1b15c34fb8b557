/*
 * Renders the page that lists the integrations, with a search field and category buttons above the
 * cards. Catalogue entries are paired with their setups when the page mounts; later renders work
 * from those pairs. Each render translates the capabilities, narrows the pairs by category and
 * search text, and hands what is left to the cards. The category buttons come from the unfiltered
 * pairs, so typing a query doesn't make a button vanish.
 */
import { useState } from 'react';
import { integrationCatalogue } from '#shared/config/integrations/catalogue.ts';
import { integrationCategories, type IntegrationCategory } from '#shared/config/integrations/services.ts';
import { SearchField } from '#page/components/search-field.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { matcher } from '#page/lib/format/matcher.ts';
import { IntegrationCard } from './integration-card.tsx';
import { integrationSetup } from './setups/setups.ts';

/**
 * Stands for a null category in the toggle group, and must not equal a real category: the handler
 * looks the chosen value up in integrationCategories, and not finding it, as with an empty
 * selection, sets null.
 */
const EVERYTHING = 'all';

const withSetup = () =>
  integrationCatalogue.flatMap((entry) => {
    // A slug without a setup gives null and drops out, so flatMap filters and pairs in one pass.
    const setup = integrationSetup(entry.slug);
    return setup ? [{ entry, setup }] : [];
  });

/** The programs and services that can use Ondrelle's voices. */
export function IntegrationsPage() {
  const { t } = useTranslation();
  // Passed uncalled, so that later renders don't build the pairs again.
  const [offered] = useState(withSetup);
  const [query, setQuery] = useState('');
  const [category, setCategory] = useState<IntegrationCategory | null>(null);

  const matches = matcher(query);
  const cards = offered
    .map(({ entry, setup }) => ({
      entry,
      capabilities: setup.capabilities.map((capability) => t(`integrationCatalog.capability.${capability}`)),
    }))
    .filter(({ entry, capabilities }) => {
      if (category && entry.category !== category) return false;
      // Searches the translated labels, so a query in the user's own language finds a capability
      // or category.
      return matches(entry.name, entry.url, ...capabilities, t(`integrationCatalog.category.${entry.category}`));
    });

  return (
    <>
      <WorkspaceHeader>
        <h1>{t('integrationCatalog.title')}</h1>
      </WorkspaceHeader>
      <PageColumn width="wide">
        <div className="flex flex-wrap items-center gap-3 pt-6 pb-5">
          <div className="w-70 max-w-full">
            <SearchField label={t('common.search')} value={query} onValueChange={setQuery} />
          </div>
          <ToggleGroup
            aria-label={t('integrationCatalog.categoryFilter')}
            className="flex-wrap"
            value={[category ?? EVERYTHING]}
            onValueChange={([chosen]) => setCategory(integrationCategories.find((one) => one === chosen) ?? null)}
          >
            <ToggleGroupItem value={EVERYTHING}>{t('integrationCatalog.category.all')}</ToggleGroupItem>
            {integrationCategories
              .filter((one) => offered.some(({ entry }) => entry.category === one))
              .map((one) => (
                <ToggleGroupItem key={one} value={one}>
                  {t(`integrationCatalog.category.${one}`)}
                </ToggleGroupItem>
              ))}
          </ToggleGroup>
        </div>
        <div aria-live="polite" className="pb-8">
          {cards.length === 0 && <p className="py-4 text-muted-foreground">{t('common.no_matches')}</p>}
          <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(18rem,100%),1fr))] gap-3">
            {cards.map((card) => (
              <IntegrationCard key={card.entry.slug} {...card} />
            ))}
          </ul>
        </div>
      </PageColumn>
    </>
  );
}
