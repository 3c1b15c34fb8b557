/*
 * Draws a workflow step as a card on the React Flow canvas, with its connection points. What it
 * shows comes ready-made in the node's data, and the card holds no state. It is memoised, so while
 * one card is dragged the others can stay as they are, provided their node data keeps its
 * identity. The step's kind decides which handles exist and thereby which connections can be
 * drawn.
 */
import { Handle, Position, type NodeProps } from '@xyflow/react';
import { TriangleAlert } from 'lucide-react';
import { memo } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { joinFacts } from '#page/i18n/joined.ts';
import { cn } from '#page/lib/cn.ts';
import { STEP_ICONS } from '../../document/step-icons.ts';
import { CONDITION_BRANCHES, ENTRY_KINDS, type StepKind } from '../../document/workflow.ts';
import type { StepNode } from './step-nodes.ts';

/** Its sizes don't follow the interface's scale: the canvas has a zoom of its own. */
export const StepCard = memo(function StepCard({ data, selected }: NodeProps<StepNode>) {
  const { t } = useTranslation();
  const { step, label, issue, summary } = data;
  const Icon = STEP_ICONS[step.kind];
  // An empty title also falls back to the label, hence || and not ??. With a title, the label
  // moves to a small line above and the name is cut to one line; without one, the label itself is
  // the name and may take two.
  const name = step.title || label;
  return (
    <div
      data-kind={step.kind}
      data-needs-setup={issue !== undefined}
      className={cn(
        'flex h-[72px] w-[200px] items-center gap-[10px] rounded-[12px] border bg-card px-[10px] text-[12px]/[16px]',
        selected && 'outline-2 outline-offset-2 outline-primary',
      )}
    >
      {!ENTRY_KINDS.includes(step.kind) && <Handle type="target" position={Position.Left} />}
      <Icon className="size-[16px] text-icon-muted" />
      <div className="min-w-0 flex-1 text-muted-foreground">
        {step.title && (
          <p title={label} className="truncate">
            {label}
          </p>
        )}
        <p
          dir="auto"
          title={name}
          className={cn(
            'text-page-start text-[15px]/[20px] font-semibold text-foreground',
            step.title ? 'truncate' : 'line-clamp-2',
          )}
        >
          {name}
        </p>
        {issue ? (
          <p
            title={joinFacts([t('workflows.needs_setup'), t(`workflowRun.invalid_${issue}`)])}
            className="flex w-fit max-w-full items-center gap-[4px] rounded-full bg-warning-surface px-[5px] text-warning-foreground"
          >
            <TriangleAlert className="size-[12px]" />
            <span className="truncate">{t('workflows.needs_setup')}</span>
          </p>
        ) : (
          summary && (
            <p dir="auto" title={summary} className="truncate text-page-start">
              {summary}
            </p>
          )
        )}
      </div>
      <Outputs kind={step.kind} />
    </div>
  );
});

/**
 * Gives a step its outgoing handles: none for an end, one for ordinary steps, and one per branch
 * for a condition.
 */
function Outputs({ kind }: { kind: StepKind }) {
  const { t } = useTranslation();
  if (kind === 'end') return null;
  // A single output needs no id, since there is nothing to tell apart.
  if (kind !== 'condition') return <Handle type="source" position={Position.Right} />;
  // The id is what a connection refers to when it leaves by a certain branch, so it must stay the
  // same as the branch name stored for it. The caption ignores the pointer, which keeps it from
  // getting in the way of clicks on the canvas.
  return CONDITION_BRANCHES.map((branch) => (
    <Handle key={branch} id={branch} type="source" position={Position.Right} data-branch={branch}>
      <span className="pointer-events-none absolute start-[14px] bottom-[6px] text-muted-foreground">
        {t(`common.${branch}`)}
      </span>
    </Handle>
  ));
}
