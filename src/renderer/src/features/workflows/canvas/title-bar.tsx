/*
 * Renders the bar above the canvas: the editable name, a saved mark, a notice about what blocks a
 * run, and the buttons for the whole workflow. It keeps no state and reports each action through
 * the props, so the name field shows an edit only once the caller passes the new name back. What
 * blocks a run shows in two places that are linked: a button that leads to the step at fault, and
 * the disabled run button that names it as its description. Where a call can be prepared, that
 * button stands in for the run button.
 */
import { Check, Copy, Phone, Play, Trash2, TriangleAlert } from 'lucide-react';
import { useId } from 'react';
import { Button, mayWrap } from '#page/components/ui/button.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { SetupIssue } from '../document/setup-issue.ts';
import { LIMITS, type WorkflowStep } from '../document/workflow.ts';

interface WorkflowTitleBarProps {
  name: string;
  /**
   * Locks the name, the notice, duplicating and deleting. The run button does not look at it.
   */
  running: boolean;
  /**
   * Shows the mark, and the dot that parts it from the subtitle. Both depend on the width of the
   * bar and not of the window: below 40rem the mark is hidden, and from 64rem on the subtitle
   * appears.
   */
  saved: boolean;
  /** The first step that keeps the workflow from running, and why. */
  blocked: { step: WorkflowStep; issue: SetupIssue | 'surplus' } | undefined;
  /**
   * False keeps the delete button disabled even when nothing runs.
   */
  canDelete: boolean;
  /**
   * Changes only the look of the run button, to the quieter variant; the button can still be
   * pressed.
   */
  runnerOpen: boolean;
  /**
   * Called at every keystroke with the raw text, which may be empty for a while: the field has to
   * allow that, or a name could not be cleared and typed anew.
   */
  onRename: (name: string) => void;
  /**
   * Called when the field loses focus while the name is empty or only spaces, so a blank name
   * lasts no longer than the edit.
   */
  onRestoreName: () => void;
  /**
   * Gets the id of the blocking step when the notice is clicked.
   */
  onSetUp: (stepId: string) => void;
  onRun: () => void;
  /** In place of a run: makes the call that the workflow leads to. */
  onPrepareCall: (() => void) | undefined;
  onDuplicate: () => void;
  onDelete: () => void;
}

/** The name of the workflow that shows, and what can be done with the whole of it. */
export function WorkflowTitleBar(props: WorkflowTitleBarProps) {
  const { name, running, saved, blocked, canDelete, runnerOpen } = props;
  const { t } = useTranslation();
  // Joins the run button to the notice, so a screen reader can tell why the button is disabled.
  // The reference is set only while `blocked` is, as the notice is not drawn otherwise.
  const blockedId = useId();
  // The step's own title or, when that is empty, the translated name of its kind. It goes into the
  // notice, so a step without a title can still be told from others by its kind.
  const step = blocked && (blocked.step.title || t(`workflows.step_${blocked.step.kind}`));
  return (
    <div className="@container/title flex h-(--bar) shrink-0 items-center gap-2 border-b ps-2 pe-3">
      <input
        aria-label={t('workflows.name_label')}
        value={name}
        maxLength={LIMITS.name}
        disabled={running}
        dir="auto"
        className="field-sizing-content h-8 max-w-96 min-w-24 shrink-9999 @max-[24rem]/title:min-w-12 truncate rounded-md px-2 text-base font-semibold tracking-[-0.006em] text-page-start hover:bg-muted focus-visible:-outline-offset-1 disabled:hover:bg-transparent"
        onChange={(event) => props.onRename(event.target.value)}
        onBlur={() => name.trim() === '' && props.onRestoreName()}
      />
      <p className="flex min-w-min flex-1 items-center gap-1.5 text-xs text-muted-foreground">
        {saved && (
          <span
            title={t('workflows.saved_hint')}
            className="flex shrink-0 items-center gap-1.5 @max-[40rem]/title:hidden"
          >
            <Check className="size-3.5" />
            {t('workflows.saved')}
          </span>
        )}
        <span title={t('workflows.subtitle')} className="hidden w-0 grow truncate @min-[64rem]/title:inline">
          {saved && <span className="me-1.5">·</span>}
          {t('workflows.subtitle')}
        </span>
      </p>
      {blocked && step && (
        <Tooltip>
          <TooltipTrigger
            render={
              <Button
                id={blockedId}
                variant="ghost"
                disabled={running}
                className={cn('min-w-0 shrink text-warning-foreground', mayWrap)}
                onClick={() => props.onSetUp(blocked.step.id)}
              >
                <TriangleAlert />
                <span className="line-clamp-2 text-start">
                  {t(blocked.issue === 'surplus' ? 'workflowRun.one_beginning' : 'workflows.run_blocked', { step })}
                </span>
              </Button>
            }
          />
          <TooltipContent side="bottom">
            {blocked.issue === 'surplus'
              ? t('workflowRun.one_beginning', { step })
              : t(`workflowRun.invalid_${blocked.issue}`)}
          </TooltipContent>
        </Tooltip>
      )}
      {props.onPrepareCall ? (
        <Button onClick={props.onPrepareCall}>
          <Phone aria-hidden />
          {t('workflows.prepare_call')}
        </Button>
      ) : (
        <Button
          variant={runnerOpen ? 'secondary' : 'default'}
          disabled={blocked !== undefined}
          aria-describedby={blocked && blockedId}
          onClick={props.onRun}
        >
          <Play className="solid" />
          {t('workflowRun.run')}
        </Button>
      )}
      <div className="flex">
        <IconTool label={t('workflows.duplicate')} disabled={running} onClick={props.onDuplicate}>
          <Copy />
        </IconTool>
        <IconTool label={t('workflows.delete')} disabled={running || !canDelete} onClick={props.onDelete}>
          <Trash2 />
        </IconTool>
      </div>
    </div>
  );
}
