/*
 * Draws the column of buttons from which steps are added to a workflow, by click or by drag. Each
 * kind goes through the same path: its label is chosen by what `follows` answers, its lock by
 * `disabled` and `begun`, and the finished button is wrapped either in the reason why it is locked
 * or in a tooltip. The toolbar keeps one piece of state, the kind that last had focus, and the key
 * handler moves that focus through the DOM instead of setting the state itself.
 */
import { Fragment, useState, type KeyboardEvent } from 'react';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { STEP_ICONS } from '../document/step-icons.ts';
import { ENTRY_KINDS, TEXT_KINDS, type StepKind } from '../document/workflow.ts';

/** Under which a dragged button carries its kind of step. */
export const STEP_DRAG_TYPE = 'application/x-ondrelle-workflow-step';

/**
 * The order here is the order on screen and so the one the arrow keys follow. A rule is drawn
 * before each group but the first, and a group's first kind serves as its React key, so no two
 * groups may begin with the same kind.
 */
const GROUPS: readonly (readonly StepKind[])[] = [
  ['start', 'audio'],
  ['speak', 'transcribe', 'translate', 'convert', 'normalize'],
  ['condition', 'agent', 'call'],
  ['end'],
];

interface WorkflowStepPaletteProps {
  disabled: boolean;
  /** The workflow has its beginning, and takes no second one. */
  begun: boolean;
  /** Whether a step of this kind, when it is added, follows the selected one. */
  follows: (kind: StepKind) => boolean;
  onAdd: (kind: StepKind) => void;
}

/** One stop for the Tab key; the arrow keys go from button to button. */
export function WorkflowStepPalette({ disabled, begun, follows, onAdd }: WorkflowStepPaletteProps) {
  const { t } = useTranslation();
  // The kind whose button has `tabIndex` 0 while the others have -1. It changes in `onFocus`, so a
  // click, the Tab key and the arrow keys all keep it in step.
  const [current, setCurrent] = useState<StepKind>('start');
  return (
    <div
      role="toolbar"
      tabIndex={-1}
      aria-label={t('workflows.add_step')}
      aria-orientation="vertical"
      className="flex w-10 flex-col gap-0.5 overflow-y-auto rounded-lg border bg-card p-1 [scrollbar-width:none]"
      onKeyDown={goAlong}
    >
      {GROUPS.map((kinds, group) => (
        <Fragment key={kinds[0]}>
          {group > 0 && <hr className="m-1" />}
          {kinds.map((kind) => {
            const Icon = STEP_ICONS[kind];
            const label = t(follows(kind) ? 'workflows.add_after' : 'workflows.add_kind', {
              step: t(`workflows.step_${kind}`),
            });
            // Kinds that begin a workflow are locked once it has a beginning, even while the rest
            // of the palette can be used. This also picks the wrapper below: only these buttons
            // explain their lock.
            const taken = begun && ENTRY_KINDS.includes(kind);
            const locked = disabled || taken;
            // A function and not an element, because `DisabledReason` calls it with the id of its
            // explanation, while the tooltip below calls it without one.
            const button = (description?: string) => (
              <Button
                variant="ghost"
                size="icon"
                aria-label={label}
                aria-describedby={description}
                className="size-7.5 text-muted-foreground hover:text-foreground"
                tabIndex={kind === current ? 0 : -1}
                disabled={locked}
                draggable={!locked}
                onFocus={() => setCurrent(kind)}
                onDragStart={({ dataTransfer }) => {
                  // The drop target reads the kind back under this same type, so both sides have
                  // to use the constant.
                  dataTransfer.setData(STEP_DRAG_TYPE, kind);
                  dataTransfer.effectAllowed = 'copy';
                }}
                onClick={() => onAdd(kind)}
              >
                <Icon />
              </Button>
            );
            if (taken)
              return (
                <DisabledReason key={kind} reason={t('workflows.has_beginning')}>
                  {button}
                </DisabledReason>
              );
            return (
              <Tooltip key={kind}>
                <TooltipTrigger render={button()} />
                <TooltipContent side="inline-end">
                  <p className="font-medium">{label}</p>
                  {TEXT_KINDS.includes(kind) && <p>{t('workflows.local_draft')}</p>}
                  <p>{t('workflows.palette_hint')}</p>
                </TooltipContent>
              </Tooltip>
            );
          })}
        </Fragment>
      ))}
    </div>
  );
}

/**
 * Works on the buttons as they stand in the DOM, so locked ones are passed over without any
 * bookkeeping. Focusing a button fires its `onFocus`, which is what moves the Tab stop along.
 */
function goAlong(event: KeyboardEvent<HTMLElement>) {
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('button:enabled')];
  const at = buttons.indexOf(event.target as HTMLElement);
  if (at < 0) return;
  // Indexes may leave the range, as the last line wraps them. With 11 enabled buttons, ArrowDown
  // on the last gives 11 % 11 = 0, the first; ArrowUp on the first gives -1 % 11 = -1, which `at`
  // reads as the last, just as End does.
  const next = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1 }[event.key];
  // Compared with `undefined`, since 0 is a valid target. Other keys, Tab and Enter among them,
  // keep their default action.
  if (next === undefined) return;
  // Without this the arrow keys would also scroll the toolbar, which overflows in a low window.
  event.preventDefault();
  buttons.at(next % buttons.length)?.focus();
}
