/*
 * Draws one catalogue model as a settings card with its need badge, licence, notices and action
 * buttons. The state of its job is worked out once per render from the model and the shared `ops`,
 * and the same `info` goes to the gated-access notice, the failure notice and the actions, so
 * these three describe the same moment.
 */
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import { RecommendedBadge, StatusBadge } from '../rows/badges.tsx';
import { ModelActions } from '../rows/model-actions.tsx';
import { modelAnchor } from '../rows/model-line.tsx';
import { ModelFailure, ModelGatedAccess } from '../rows/model-notices.tsx';
import { describeJob, type ModelOps } from '../rows/model-ops.ts';
import { licenceOf } from '../terms/model-license-dialog.tsx';
import { ModelLicense } from '../terms/model-license.tsx';

export function ModelCard({ model, ops }: { model: CatalogueModel; ops: ModelOps }) {
  const info = describeJob(model, ops);
  return (
    <SettingsRow
      id={modelAnchor(model.repo_id)}
      title={model.label}
      description={model.note || model.repo_id}
      variant="card"
    >
      <div className="flex basis-full flex-wrap items-center gap-x-3">
        <NeedMark model={model} />
        <ModelLicense {...licenceOf(model)} />
      </div>
      <div className="basis-full empty:hidden">
        <ModelGatedAccess model={model} ops={ops} info={info} />
        <ModelFailure model={model} ops={ops} info={info} />
      </div>
      <ModelActions model={model} ops={ops} info={info} maintenance={false} />
    </SettingsRow>
  );
}

function NeedMark({ model: { required, curated } }: { model: CatalogueModel }) {
  const { t } = useTranslation();
  // Being required wins over being curated: a model with both flags falls through to the required
  // badge, and one with neither is called optional in the muted tone.
  if (!required && curated) return <RecommendedBadge />;
  return (
    <StatusBadge tone={required ? 'active' : 'muted'}>
      {t(required ? 'firstrun.chip_required' : 'firstrun.chip_optional')}
    </StatusBadge>
  );
}
