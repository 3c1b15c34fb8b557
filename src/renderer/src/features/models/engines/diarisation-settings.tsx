/*
 * Shows the diarisation engines as one list and lets the user switch between them. The status
 * supplies the options and the catalogue their models; both go into a context from which each row
 * is built, followed by the models that no option claims. Failures of the selection and of the
 * runtime's installation meet in the footer.
 */
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useDiarisationStatus } from '#page/lib/engines/diarisation.ts';
import { useAudioCppRuntime } from '#page/lib/engines/package-install.ts';
import { familyModels, modelsForEngine, unclaimedModels, useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { familyIcons } from '#page/lib/models/families.ts';
import * as engineRoutes from '#shared/wire/routes/engines.ts';
import { ReadError } from '../families/catalogue-error.tsx';
import { FamilyList } from '../families/family-list.tsx';
import { FooterError } from '../families/footer-error.tsx';
import { useSelection } from '../families/use-selection.ts';
import { modelFamilyItem } from '../rows/model-line.tsx';
import { useModelOps } from '../rows/use-model-ops.tsx';
import { diarisationItem } from './diarisation-item.tsx';

/**
 * Query keys for what another engine changes: the status shown here, the sidebar's copy and the
 * loaded models. The selection gets them below.
 */
const CHANGED = [queryKeys.diarisationStatus, queryKeys.sidebarDiarisation, queryKeys.loadedModels];
const Icon = familyIcons.diarisation;

const select = (engine_id: string) => apiJson(engineRoutes.selectDiariser, { json: { engine_id } });

/** The engines that tell the speakers of a recording apart. */
export function DiarisationSettings() {
  const { t } = useTranslation();
  const { data: status, error, isError, refetch } = useDiarisationStatus();
  const { data: catalogue } = useModelCatalogue();
  const ops = useModelOps({ trackResidency: false });
  const runtime = useAudioCppRuntime();
  const selection = useSelection(CHANGED);

  const models = familyModels(catalogue?.models, 'diarisation');
  // Empty until the status arrives, but the list then gets undefined for its items, not an empty
  // array, so that loading differs from having nothing.
  const options = status?.options ?? [];
  // The repositories that already appear within an option's row. Leaving them out of the unclaimed
  // models keeps a model from being listed a second time.
  const claimed = options.flatMap(({ id }) => modelsForEngine(id, models).map(({ repo_id }) => repo_id));
  // Installing the runtime blocks the select buttons as well, not just a selection under way.
  const ctx = {
    active: status?.active,
    models,
    ops,
    runtime,
    busy: selection.busy || runtime.running,
    // The inner select is the request defined above, not this property, as a key of an object
    // literal is no variable in its own functions.
    select: (id: string) => void selection.run(() => select(id)),
    t,
  };
  // The error is read in the state 'error' alone; in any other state this is false or undefined
  // and the footer leaves it out.
  const runtimeFailure = runtime.status?.job?.state === 'error' && runtime.status.job.error;
  return (
    <>
      <FamilyList
        title={t('engineSidebar.diarisation')}
        icon={<Icon />}
        items={
          status && [
            ...options.map((option) => diarisationItem(ctx, option)),
            ...unclaimedModels(models, claimed).map((model) => modelFamilyItem({ model, ops })),
          ]
        }
        error={isError && <ReadError error={error} onRetry={refetch} />}
        footer={
          <>
            {runtime.statusError !== null && (
              <ReadError title={t('modelMaintenance.failed')} error={runtime.statusError} onRetry={runtime.refetch} />
            )}
            <FooterError
              detail={selection.failed ?? runtime.refusal}
              askForTerms={selection.askForTerms}
              onDismiss={() => {
                // The footer has room for one detail and prefers the selection's failure. Clearing
                // that alone would bring up the runtime's refusal in its place, so both go.
                selection.clearFailure();
                runtime.clearRefusal();
              }}
            />
            {runtimeFailure && (
              <SettingsActionError asRow title={t('modelMaintenance.failed')} detail={runtimeFailure} />
            )}
          </>
        }
      />
      {ops.confirmDialog}
    </>
  );
}
