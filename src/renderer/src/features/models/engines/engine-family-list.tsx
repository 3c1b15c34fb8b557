/*
 * Lists the engines of one family together with the catalogue models that none of them runs, for
 * speech and for recognition alike. Engines, catalogue, model operations and selection are
 * gathered into one context, from which every row is built. A selection that fails for want of a
 * model can offer its download in the footer.
 */
import { useTranslation } from '#page/i18n/index.ts';
import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';
import { familyModels, unclaimedModels, useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { familyIcons } from '#page/lib/models/families.ts';
import type { EngineFamilyState } from '#shared/wire/engines.ts';
import { ReadError } from '../families/catalogue-error.tsx';
import { FamilyList } from '../families/family-list.tsx';
import { FooterError } from '../families/footer-error.tsx';
import { useEngineSelect } from '../families/use-selection.ts';
import { useModelOps } from '../rows/use-model-ops.tsx';
import { engineItem, standaloneItem, type FamilyContext } from './engine-item.tsx';
import { linkedModels, type EngineFamily } from './model-choice.ts';

/**
 * Stands in for a family that the loaded data does not mention, so its catalogue models are still
 * listed.
 */
const NO_ENGINES: EngineFamilyState = { active: null, backends: [] };

function familyItems(ctx: FamilyContext) {
  const { state, models } = ctx;
  // An engine's row already shows the models linked to it, so these are taken out before the
  // remaining ones get rows of their own.
  const claimed = state.backends.flatMap((engine) => linkedModels(engine, models));
  const others = unclaimedModels(
    models,
    claimed.map(({ repo_id }) => repo_id),
  );
  return [
    ...state.backends.map((engine) => engineItem(ctx, engine)),
    ...others.map((model) => standaloneItem(ctx, model)),
  ];
}

/** Everything that can do a family's work here, in use, ready or one download away. */
export function EngineFamilyList({ family }: { family: EngineFamily }) {
  const { t } = useTranslation();
  const { data, error, isError, retry } = useEngines();
  const { data: catalogue } = useModelCatalogue();
  const ops = useModelOps();
  const selection = useEngineSelect(family);
  const models = familyModels(catalogue?.models, family);
  // Undefined while nothing is loaded, which leaves the list without items. Only loaded data that
  // lacks the family falls back on the empty state.
  const state = data && (engineFamilyState(data, family) ?? NO_ENGINES);
  const Icon = familyIcons[family];
  const { missingModel, clearFailure } = selection;
  // Once the catalogue shows the missing model as installed, the failure is out of date and
  // disappears without being dismissed. If no model is missing, nothing matches and the failure
  // stays.
  const arrived = models.some(({ repo_id, installed }) => installed && repo_id === missingModel);
  const download = (repoId: string) => {
    // Cleared before the download begins, so that the footer does not go on offering what is
    // already on its way.
    clearFailure();
    void ops.install(repoId);
  };
  return (
    <>
      <FamilyList
        title={t(`engineSidebar.${family}`)}
        icon={<Icon />}
        items={state && familyItems({ family, state, models, catalogue: catalogue?.models ?? [], ops, selection, t })}
        error={isError && <ReadError error={error} onRetry={retry} />}
        footer={
          <>
            <FooterError
              detail={arrived ? null : selection.failed}
              askForTerms={selection.askForTerms}
              download={missingModel === undefined ? undefined : () => download(missingModel)}
              onDismiss={clearFailure}
            />
            {ops.failed && (
              <p role="alert" className="px-4 py-3 text-destructive-foreground">
                {t('modelMaintenance.failed')}
              </p>
            )}
          </>
        }
      />
      {ops.confirmDialog}
    </>
  );
}

export const SpeechEngines = () => <EngineFamilyList family="tts" />;
export const RecognitionEngines = () => <EngineFamilyList family="asr" />;
