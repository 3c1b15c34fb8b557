/*
 * Puts together the translation page: it reads the engines and the model catalogue, gives each
 * engine the models that belong to it, and adds a row for every model that no engine claimed.
 * Choosing an engine and installing its package run through two separate hooks, whose busy states
 * and failures are merged so that the list shows one of each. Both refresh the same queries
 * afterwards, and the rows follow from the new data.
 */
import { useState } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { selectTranslationEngine, useTranslationEngines } from '#page/lib/engines/translation-engines.ts';
import { familyModels, modelsForEngine, unclaimedModels, useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { familyIcons } from '#page/lib/models/families.ts';
import type { TranslationEngine } from '#shared/wire/engines.ts';
import * as translatorRoutes from '#shared/wire/routes/translators.ts';
import { ReadError } from '../families/catalogue-error.tsx';
import { FamilyList } from '../families/family-list.tsx';
import { FooterError } from '../families/footer-error.tsx';
import { useSelection } from '../families/use-selection.ts';
import { modelFamilyItem } from '../rows/model-line.tsx';
import { useModelOps } from '../rows/use-model-ops.tsx';
import { translationItem } from './translation-item.tsx';

/**
 * What a new engine or a new choice can alter; read again after either.
 */
const CHANGED = [queryKeys.translationEngines, queryKeys.performanceProfile];
const Icon = familyIcons.translation;

/** Installs an engine's package, which the backend answers only when it is there. */
function useEngineInstall() {
  const [installing, setInstalling] = useState<string | null>(null);
  const [failure, setFailure] = useState('');
  // One id is enough for the state because the page disables the install buttons while an
  // installation runs. Errors are caught and kept as text, so callers may drop the promise.
  async function install({ id }: TranslationEngine) {
    setInstalling(id);
    // Removes the message of the last attempt, so a retry doesn't run beneath an old error.
    setFailure('');
    try {
      await apiJson(translatorRoutes.install, { path: { id } });
      await Promise.all(CHANGED.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
    } catch (error) {
      setFailure(describeError(error));
    } finally {
      // Runs after the queries were refreshed too, so the spinner stays until the list can show
      // the engine as installed.
      setInstalling(null);
    }
  }
  return { installing, failure, clearFailure: () => setFailure(''), install };
}

/** What translates: online services, models of this machine and the language model. */
export function TranslationSettings() {
  const { t } = useTranslation();
  const { data: list, error, refetch } = useTranslationEngines();
  const { data: catalogue } = useModelCatalogue();
  const ops = useModelOps();
  const selection = useSelection(CHANGED);
  const { installing, install, ...installation } = useEngineInstall();
  // Blocks every row at once: choosing one engine while another is being installed isn't offered.
  const busy = selection.busy || installing !== null;
  // A failed installation takes precedence over a failed choice, and while it shows, the footer
  // doesn't offer the terms, which belong to the choice.
  const failure = installation.failure || selection.failed;

  const models = familyModels(catalogue?.models, 'translation');
  // Stays undefined until the engines are there, and so does `items`, which keeps "not loaded"
  // distinct from an empty list.
  const engines = list?.engines.map((engine) => ({ engine, own: modelsForEngine(engine.id, models) }));
  // If one engine has models a and b and the catalogue also holds c, then a and b are claimed and
  // c gets a row after the engines.
  const claimed = engines?.flatMap(({ own }) => own.map(({ repo_id }) => repo_id)) ?? [];

  const items = engines && [
    ...engines.map(({ engine, own }) =>
      translationItem({
        engine,
        models: own,
        ops,
        active: list?.active === engine.id,
        sandboxed: list?.sandboxed === true,
        busy,
        installing: installing === engine.id,
        category: t(`modelMaintenance.${engine.category}`),
        t,
        onInstall: () => void install(engine),
        onSelect: () => void selection.run(() => selectTranslationEngine(engine.id)),
      }),
    ),
    ...unclaimedModels(models, claimed).map((model) => modelFamilyItem({ model, ops })),
  ];

  return (
    <>
      <FamilyList
        title={t('engineSidebar.translation')}
        icon={<Icon />}
        items={items}
        error={error && <ReadError error={error} onRetry={refetch} />}
        footer={
          <FooterError
            detail={failure}
            askForTerms={installation.failure ? undefined : selection.askForTerms}
            onDismiss={() => {
              // Both are cleared, or the hidden failure of a choice would come up as soon as that
              // of the installation was gone.
              installation.clearFailure();
              selection.clearFailure();
            }}
          />
        }
      />
      {ops.confirmDialog}
    </>
  );
}
