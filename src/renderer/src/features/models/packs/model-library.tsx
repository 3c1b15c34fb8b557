/*
 * Splits the model catalogue into cards that are in view at once and cards behind a disclosure,
 * and draws both groups through the same `cards` helper. One `ops` object serves all the cards, so
 * its failure callout and its confirm dialog are placed once here and not in each card. An error
 * does not clear the section: models that are already loaded stay under the callout.
 */
import type { ReactNode } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import { useModelOps } from '../rows/use-model-ops.tsx';
import { ModelCard } from './model-card.tsx';

/** What a person needs to see first: the models that are needed, there, or good for this machine. */
function splitLibrary(models: readonly CatalogueModel[]) {
  // Only an explicit `false` hides a model; one that does not say whether it is supported stays.
  const usable = models.filter(({ supported }) => supported !== false);
  // The first flag that matches decides: a model that is both required and installed ranks 0, and
  // an installed one that is not curated still ranks 1, which keeps it out of the optional group.
  const rank = ({ required, installed, curated }: CatalogueModel) => (required ? 0 : installed ? 1 : curated ? 2 : 3);
  // The sort is stable, so models of equal rank keep the order of the catalogue. Ranks 2, 0, 3, 1
  // give a primary list of 0, 1, 2 and an optional list with the one of rank 3.
  return {
    primary: usable.filter((model) => rank(model) < 3).toSorted((one, other) => rank(one) - rank(other)),
    optional: usable.filter((model) => rank(model) === 3),
  };
}

/** Every model that runs here, as a shop to choose from. */
export function ModelLibrary({ title, icon }: { title?: string; icon?: ReactNode }) {
  const { t } = useTranslation();
  const { data, isError, refetch } = useModelCatalogue();
  const ops = useModelOps({ trackResidency: false });
  const { primary, optional } = splitLibrary(data?.models ?? []);
  const cards = (models: readonly CatalogueModel[]) =>
    models.map((model) => <ModelCard key={model.repo_id} model={model} ops={ops} />);
  return (
    <>
      <SettingsSection title={title ?? t('modelSettings.models')} icon={icon} contentVariant="cards">
        {isError && (
          <Callout
            tone="error"
            title={t('modelSettings.failed')}
            className="col-span-full"
            actions={<RetryButton onClick={refetch} />}
          />
        )}
        {!data && !isError && <output className="text-muted-foreground">{t('preferences.loading')}</output>}
        {cards(primary)}
        {optional.length > 0 && (
          <div className="col-span-full">
            <Disclosure
              label={t('firstrun.lib_show_all', { count: optional.length })}
              className="grid grid-cols-[repeat(auto-fill,minmax(min(20rem,100%),1fr))] gap-3 pt-3"
            >
              {cards(optional)}
            </Disclosure>
          </div>
        )}
        {ops.failed && <Callout tone="error" title={t('modelMaintenance.failed')} className="col-span-full" />}
      </SettingsSection>
      {ops.confirmDialog}
    </>
  );
}
