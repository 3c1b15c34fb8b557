/*
 * Turns one diarisation option into a row for the family list, with its badges, buttons, notices,
 * search words and rank. The option says whether the engine is ready; the catalogue model linked
 * to it, if there is one, brings the licence, the download and its failure. The row is derived
 * afresh from the context on each call, and clicks go out through the context's select and the
 * operations handed to the model's controls.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { SORTFORMER } from '#shared/utils/models-and-engines.ts';
import type { Translate } from '#page/i18n/index.ts';
import type { PackageInstall } from '#page/lib/engines/package-install.ts';
import { modelsForEngine } from '#page/lib/models/catalogue.ts';
import type { DiarisationOption } from '#shared/wire/engines.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import { modelSearchText, type FamilyListItem } from '../families/family-list-item.ts';
import { ActiveBadge, RecommendedBadge, StatusBadge } from '../rows/badges.tsx';
import { ModelActions } from '../rows/model-actions.tsx';
import { ModelFailure, ModelGatedAccess } from '../rows/model-notices.tsx';
import { describeJob, type ModelOps } from '../rows/model-ops.ts';
import { RowControls, RowFacts } from '../rows/row-lines.tsx';
import { SelectButton } from '../rows/select-button.tsx';
import { licenceOf } from '../terms/model-license-dialog.tsx';
import { ModelLicense } from '../terms/model-license.tsx';
import { RuntimeInstallButton } from './runtime-install.tsx';

interface DiarisationContext {
  active: string | null | undefined;
  models: readonly CatalogueModel[];
  ops: ModelOps;
  runtime: PackageInstall;
  /** Nothing can be selected at the moment. */
  busy: boolean;
  select: (id: string) => void;
  t: Translate;
}

/** An engine that tells speakers apart, with its model and the program that it may need. */
export function diarisationItem(ctx: DiarisationContext, option: DiarisationOption): FamilyListItem {
  const { models, ops, runtime, busy, t } = ctx;
  const { id, label, installed, reason } = option;
  // As long as the status names no engine, active is null or undefined and no row is marked.
  const active = id === ctx.active;
  const linked = modelsForEngine(id, models);
  // Just the first linked model gets controls in this row, while childSearch covers all that are
  // linked. Without one, model is undefined and the row falls back on what the option itself says.
  const [model] = linked;
  const info = model && describeJob(model, ops);
  // Only an explicit false rules a model out: one whose support is not known can still be
  // downloaded.
  const downloadable = model !== undefined && !model.installed && model.supported !== false;
  // A runtime_installed that is absent counts as missing, too. If the model is there and the
  // runtime is not, the row offers the runtime's install button, provided that its status calls it
  // supported.
  const runtimeMissing = id === SORTFORMER && option.runtime_installed !== true;
  // False instead of a button until the engine is ready. It must show up once: within ModelActions
  // if the linked model is installed, otherwise in controls of its own.
  const select = installed && <SelectButton active={active} disabled={busy} onSelect={() => ctx.select(id)} />;
  // Access to a gated model matters until it is installed, a failed job at any time. An installed
  // gated model whose job did not fail therefore shows no notice.
  const modelNotices = model && info && ((model.gated && !model.installed) || info.failed);
  return {
    key: `diarisation:${id}`,
    anchorId: `diarisation-engine-${id}`,
    name: label,
    summary: joinFacts([reason, !model && option.model]),
    badges: (
      <>
        {active && <ActiveBadge />}
        {model?.curated && <RecommendedBadge />}
        {model && <ModelLicense {...licenceOf(model)} />}
        {!installed && !downloadable && (
          <StatusBadge tone="muted" title={reason}>
            {t('modelSettings.unavailable')}
          </StatusBadge>
        )}
      </>
    ),
    actions: (
      <>
        {runtimeMissing && option.model_installed && runtime.status?.supported && (
          <RowControls>
            <RuntimeInstallButton runtime={runtime} />
          </RowControls>
        )}
        {model && info && (
          <ModelActions
            model={model}
            ops={ops}
            info={info}
            select={model.installed && select}
            installable={downloadable}
          />
        )}
        {!model?.installed && <RowControls>{select}</RowControls>}
        {!model && !installed && !runtimeMissing && (
          <RowFacts>{t(option.model_installed ? 'modelMaintenance.installed' : 'modelSettings.unavailable')}</RowFacts>
        )}
      </>
    ),
    notices: (
      <>
        {runtimeMissing && !runtime.allowed && (
          <p className="mt-1 text-xs text-muted-foreground">{t('engines.localInstallRequired')}</p>
        )}
        {modelNotices && (
          <>
            <ModelGatedAccess model={model} ops={ops} info={info} />
            <ModelFailure model={model} ops={ops} info={info} />
          </>
        )}
      </>
    ),
    search: [label, id, option.model, reason],
    childSearch: linked.flatMap(modelSearchText),
    rank: { active, ready: installed, recommended: model?.curated === true },
    folded: !installed && model?.supported === false,
  };
}
