/*
 * Shows how far a run is: a progress bar, a row for each item, and below them the finished items
 * left over from earlier. One row function serves both lists, so export and sound source work
 * alike in either.
 */
import { Progress } from '#page/components/ui/progress.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { WorkflowDocument } from '../document/workflow.ts';
import { RunItem } from './run-item.tsx';
import type { WorkflowRun, WorkflowRunItem } from './workflow-run.ts';

interface RunItemsProps {
  document: WorkflowDocument;
  run: WorkflowRun;
  /** Finished ones whose input has left the workflow. */
  leftOver: readonly WorkflowRunItem[];
  busy: boolean;
  /** Another run would make something else. */
  changed: boolean;
  onExport: (result: string | Blob, item: WorkflowRunItem, index: number) => void;
}

/** What has become of each input. */
export function RunItems({ document, run, leftOver, busy, changed, onExport }: RunItemsProps) {
  const { t } = useTranslation();
  const { items } = run;
  // Left-over items don't count towards the progress, nor towards its total.
  const done = items.filter(({ state }) => state === 'done').length;
  // The index runs on through both lists: after 3 items of the run, the first left-over one gets
  // index 3, so no two rows export under the same number.
  const row = (item: WorkflowRunItem, index: number) => {
    // A stored item can still say `running` after its run has ended. Without `busy`, nothing is at
    // work on it, and its row shows it as cancelled.
    const isRunning = busy && item.state === 'running';
    const step = document.steps.find(({ id }) => id === item.stepId);
    return (
      <RunItem
        key={item.id}
        item={item}
        working={isRunning ? (step?.kind ?? 'speak') : undefined}
        source={`workflow:${document.id}:${item.id}`}
        onExport={(result) => onExport(result, item, index)}
      />
    );
  };
  return (
    <div>
      <Progress value={done} max={items.length} aria-label={t('workflowRun.run')}>
        <output className="text-muted-foreground">{t('workflowRun.progress', { done, total: items.length })}</output>
      </Progress>
      {changed && <p className="mt-3 text-muted-foreground">{t('workflowRun.changed')}</p>}
      <ul className="mt-1 divide-y">{items.map(row)}</ul>
      {leftOver.length > 0 && (
        <section className="mt-4">
          <h3 className="font-medium">{t('workflowRun.left_over')}</h3>
          <ul className="divide-y">{leftOver.map((item, index) => row(item, items.length + index))}</ul>
        </section>
      )}
    </div>
  );
}
