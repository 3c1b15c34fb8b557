/*
 * Presents a model in two forms that share the same badges, actions and notices: `ModelLine` draws
 * it inside an engine's row, and `modelFamilyItem` describes it as an entry for a list of
 * families. Both first call `describeJob` and hand its result to the actions and both notices, so
 * these agree on the state of the job.
 */
import type { ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import type { FamilyListItem } from '../families/family-list-item.ts';
import { modelSearchText } from '../families/family-list-item.ts';
import { ModelBadges } from './badges.tsx';
import { ModelActions } from './model-actions.tsx';
import { ModelFailure, ModelGatedAccess } from './model-notices.tsx';
import { describeJob, type ModelOps } from './model-ops.ts';
import { RowLines } from './row-lines.tsx';

/** The id of a model's heading, for links and the settings search. */
export const modelAnchor = (repoId: string): string => `model-${repoId.replaceAll('/', '-')}`;

interface ModelLineProps {
  model: CatalogueModel;
  ops: ModelOps;
  active?: boolean;
  select?: ReactNode;
  /**
   * Names the heading and labels the row. By default it is made from the repository id, so
   * `org/name` gives `model-org-name`; a model drawn twice on a page needs a different one for the
   * second place.
   */
  anchorId?: string;
}

/** One of the models that an engine holds, in the engine's unfolded row. */
export function ModelLine({
  model,
  ops,
  active = false,
  select,
  anchorId = modelAnchor(model.repo_id),
}: ModelLineProps) {
  const info = describeJob(model, ops);
  // Undefined removes `data-active` altogether. A plain false would be written as the text
  // `false`, and a selector that tests for the attribute alone would still match.
  return (
    <div data-active={active || undefined} className="py-3">
      <RowLines
        labelledBy={anchorId}
        heading={
          <>
            <h4 id={anchorId} tabIndex={-1} className={cn('min-w-0 truncate rounded-sm font-medium')}>
              {model.label}
            </h4>
            <ModelBadges model={model} active={active} />
          </>
        }
        summary={
          <p className="wrap-anywhere" title={model.repo_id}>
            {model.note || model.repo_id}
          </p>
        }
      >
        <ModelActions model={model} ops={ops} info={info} select={select} />
      </RowLines>
      <ModelGatedAccess model={model} ops={ops} info={info} />
      <ModelFailure model={model} ops={ops} info={info} />
    </div>
  );
}

interface ModelItemOptions {
  model: CatalogueModel;
  ops: ModelOps;
  active?: boolean;
  select?: ReactNode;
  /**
   * Spread over the computed rank, so a caller can replace single entries and keep the rest.
   */
  rank?: Partial<FamilyListItem['rank']>;
}

/** The row of a model that no engine holds. */
export function modelFamilyItem({ model, ops, active = false, select, rank }: ModelItemOptions): FamilyListItem {
  const info = describeJob(model, ops);
  // `notices` stays falsy unless the model is gated and not installed, or its job failed; without
  // this test the entry would always carry a fragment, even when both notices draw nothing. The
  // flags of `rank` are compared with true, so a missing value becomes false. Without a `select`
  // control the entry is marked `installOnly`.
  return {
    key: `model:${model.repo_id}`,
    anchorId: modelAnchor(model.repo_id),
    name: model.label,
    summary: model.note || model.repo_id,
    badges: <ModelBadges model={model} active={active} />,
    actions: <ModelActions model={model} ops={ops} info={info} select={select} />,
    notices: ((model.gated && !model.installed) || info.failed) && (
      <>
        <ModelGatedAccess model={model} ops={ops} info={info} />
        <ModelFailure model={model} ops={ops} info={info} />
      </>
    ),
    search: modelSearchText(model),
    rank: {
      active,
      ready: model.installed === true,
      recommended: model.curated === true || model.required === true,
      ...rank,
    },
    folded: model.supported === false,
    installOnly: !select,
  };
}
