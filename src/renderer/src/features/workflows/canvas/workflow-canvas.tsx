/*
 * Holds the editor for the open workflow together: list, title bar, graph, palette, and the pane
 * for one step or the run. Documents live in the workflow library; only view state is kept here,
 * as ids that are looked up again at each render. Edits travel up from the children as update
 * functions and go through `change` to the library, which feeds the next render. Selection goes
 * through `select`, which also opens the step pane, so whoever wants the run pane has to set it
 * afterwards. Removing a step or closing its pane moves keyboard focus back to a card.
 */
import { useId, useState } from 'react';
import { flushSync } from 'react-dom';
import { RetryButton } from '#page/components/retry-button.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { surplusEntry } from '../document/compile.ts';
import {
  addWorkflowStep,
  addWorkflowStepAfter,
  changeWorkflowStep,
  removeWorkflowStep,
  wayAfter,
} from '../document/edit.ts';
import { addWorkflow, changeWorkflow, forgetWorkflow, openWorkflow } from '../document/library-changes.ts';
import { makeWorkflow } from '../document/make.ts';
import { duplicateWorkflowName } from '../document/names.ts';
import { callIn, stepSetupIssue } from '../document/setup-issue.ts';
import { useWorkflowLibrary } from '../document/use-workflow-library.ts';
import {
  ENTRY_KINDS,
  type Position,
  type StepKind,
  type WorkflowDocument,
  type WorkflowStep,
} from '../document/workflow.ts';
import { WorkflowDeleteDialog } from '../document/workflow-delete-dialog.tsx';
import { WorkflowRunner } from '../run/workflow-runner.tsx';
import { focusStep } from './graph/focus-step.ts';
import { StepGraph } from './graph/step-graph.tsx';
import { WorkflowInspector } from './inspector/workflow-inspector.tsx';
import { WorkflowStepPalette } from './step-palette.tsx';
import { WorkflowTemplatePicker } from './template-picker.tsx';
import { WorkflowTitleBar } from './title-bar.tsx';
import { WorkflowList } from './workflow-list.tsx';

interface WorkflowCanvasProps {
  /** A workflow runs: the page stays. */
  running: boolean;
  /**
   * Handed to the runner as `onBusy`. The caller keeps the flag and passes it back as `running`,
   * which locks the list, the graph and the palette.
   */
  onRunning: (running: boolean) => void;
  /** Takes the step's call to the page where calls are made. */
  onCalls: (step: WorkflowStep) => void;
}

/** The workflow that is open: its steps on the canvas, and beside them one step's settings or the run. */
export function WorkflowCanvas({ running, onRunning, onCalls }: WorkflowCanvasProps) {
  const { t } = useTranslation();
  const { untitled, library, cleanupError, retryCleanup, saved, storageReady } = useWorkflowLibrary();
  const { documents } = library;
  // Falls back to the first document when the active id matches none. The list must therefore hold
  // at least one, which is why the title bar allows no delete while a single one is left.
  const workflow = documents.find(({ id }) => id === library.activeId) ?? documents[0]!;

  const helpId = useId();
  // May name a step that no longer exists; `selected` is then undefined and the inspector does not
  // show.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  // Goes up with each selection by keyboard and returns to 0 with any other, so the inspector can
  // tell two keyboard selections in a row apart, even of the same step.
  const [focusToken, setFocusToken] = useState(0);
  // 'step' alone shows nothing: a selected step is needed too. Clearing the selection can thus
  // leave this value as it is.
  const [pane, setPane] = useState<'step' | 'run' | null>(null);
  const [templatesOpen, setTemplatesOpen] = useState(false);
  const [deletingId, setDeletingId] = useState<string | null>(null);
  // Set only while the removal waits for an answer. If the step is gone by then, `removing` is
  // undefined and the dialog is not drawn.
  const [removingId, setRemovingId] = useState<string | null>(null);

  const selected = workflow.steps.find(({ id }) => id === selectedId);
  const removing = workflow.steps.find(({ id }) => id === removingId);
  const { data: voices } = useProfiles();
  const { hasPage } = usePages();
  // Set only where the calls page exists. It then switches the whole canvas over: no setup issues,
  // no surplus beginning, no runner, and the title bar offers to prepare the call.
  const call = hasPage('/calls') ? callIn(workflow.steps) : undefined;
  const issueOf = (step: WorkflowStep) => (call ? undefined : stepSetupIssue(step, voices));
  const surplus = call ? undefined : surplusEntry(workflow);
  // A surplus beginning comes before any setup issue. Otherwise the first step in document order
  // with an issue is reported; `find` takes the issue itself as its test, so the `!` at the title
  // bar holds for the step found.
  const blockedStep = surplus ?? workflow.steps.find(issueOf);

  // Null clears the selection and leaves `pane` alone, so an open runner stays open. A step id
  // switches to the step pane, also from the runner.
  function select(stepId: string | null, byKeyboard = false) {
    setSelectedId(stepId);
    setFocusToken((token) => (byKeyboard ? token + 1 : 0));
    if (stepId) setPane('step');
  }

  // Bound to the id of the workflow in this render. The update gets the document as its argument,
  // so callers should build on that instead of on `workflow`.
  const change = (update: (workflow: WorkflowDocument) => WorkflowDocument) => changeWorkflow(workflow.id, update);

  // For new, copied and templated workflows alike. A template whose index finds no step passes
  // undefined, which the default turns into null.
  function add(added: WorkflowDocument, stepId: string | null = null) {
    addWorkflow(added);
    select(stepId);
  }

  // A position, as from a drop, wins over the selection: the step then lands there and is not
  // added after the selected one. A click on the palette passes none, so the new step follows the
  // selected one if there is any.
  function addStep(kind: StepKind, position?: Position) {
    const next =
      selected && !position
        ? addWorkflowStepAfter(workflow, kind, selected.id)
        : addWorkflowStep(workflow, kind, position);
    // The result is worked out beforehand, since the id of the new step is needed for the
    // selection.
    change(() => next);
    // Relies on both functions putting the new step at the end of `steps`, also when it follows
    // one in the middle.
    select(next.steps.at(-1)!.id);
  }

  /** The step stays chosen: in a narrow window the canvas, where others are added after it, only now shows. */
  function closeStep() {
    // Has to be read before the pane goes, as the browser drops the focus of an element that is
    // removed. Focus that was elsewhere is left there.
    const hadFocus = document.activeElement?.closest('[data-slot=workspace-pane]');
    // Draws the canvas without the pane at once, so that the card can take focus in the next line.
    flushSync(() => setPane(null));
    if (hadFocus) focusStep(selected?.id);
  }

  /** Scripts and clips would be gone for good. */
  function askToRemove(stepId: string) {
    const step = workflow.steps.find(({ id }) => id === stepId);
    // Asks only for a beginning that is fully set up. One that still has a setup issue, and every
    // other kind of step, goes at once. The voices are left out of this check.
    if (step && ENTRY_KINDS.includes(step.kind) && !stepSetupIssue(step)) setRemovingId(stepId);
    else removeStep(stepId);
  }

  // Called directly or from the confirm dialog, so it also clears `removingId`.
  function removeStep(stepId: string) {
    // Looked up before the removal, for afterwards the step has no place to find a neighbour by.
    const index = workflow.steps.findIndex(({ id }) => id === stepId);
    // The card and its pane have to be out of the DOM before focus moves, or the later render
    // could take the focus away again.
    flushSync(() => {
      change((now) => removeWorkflowStep(now, stepId));
      setRemovingId(null);
      select(null);
    });
    // `workflow` is still the one of the last render, so the index fits its steps. Removing index
    // 2 focuses the step at 1; removing index 0 finds nothing at -1 and takes the one at 1. With
    // no other step, `focusStep` gets undefined.
    focusStep((workflow.steps[index - 1] ?? workflow.steps[index + 1])?.id);
  }

  return (
    <>
      {cleanupError && (
        <div role="alert" className="flex items-center gap-3 border-b bg-error-surface px-4 py-2">
          <p className="min-w-0 flex-1 wrap-anywhere text-destructive-foreground">{cleanupError}</p>
          <RetryButton size="sm" onClick={retryCleanup} />
        </div>
      )}
      <div className="flex page-part flex-1 @max-[40rem]/workspace:flex-col">
        <WorkflowList
          workflows={documents}
          activeId={workflow.id}
          disabled={running}
          onOpen={(id) => {
            // The selected id belongs to the workflow that is being left, so it is cleared along
            // with the switch.
            openWorkflow(id);
            select(null);
          }}
          onNew={() => add(makeWorkflow(untitled, true))}
          onTemplates={() => setTemplatesOpen(true)}
        />
        <div className="flex page-part min-w-0 flex-1 flex-col">
          <WorkflowTitleBar
            name={workflow.name}
            running={running}
            saved={saved}
            blocked={blockedStep && { step: blockedStep, issue: surplus ? 'surplus' : issueOf(blockedStep)! }}
            canDelete={documents.length > 1}
            runnerOpen={pane === 'run'}
            onRename={(name) => change((now) => ({ ...now, name, autoNamed: false, updatedAt: Date.now() }))}
            onRestoreName={() => change((now) => ({ ...now, name: untitled, autoNamed: true }))}
            onSetUp={(stepId) => select(stepId)}
            onRun={() => {
              // The runner takes the place of the inspector, so no card stays selected beside it.
              select(null);
              setPane('run');
            }}
            onPrepareCall={call && (() => onCalls(call))}
            onDuplicate={() =>
              add({
                ...structuredClone(workflow),
                id: crypto.randomUUID(),
                name: duplicateWorkflowName(workflow.name, documents),
                autoNamed: false,
                updatedAt: Date.now(),
              })
            }
            onDelete={() => setDeletingId(workflow.id)}
          />
          <div className="flex min-h-0 flex-1 low:min-h-80">
            <section aria-label={t('workflows.canvas')} aria-describedby={helpId} className="flex min-w-0 flex-1">
              <p id={helpId} hidden>
                {t('workflows.canvas_help')}
              </p>
              <div className="@container min-w-0 flex-1">
                <StepGraph
                  workflow={workflow}
                  selectedId={selectedId}
                  locked={running}
                  onChange={change}
                  onSelect={select}
                  onRemove={askToRemove}
                  onAdd={addStep}
                />
              </div>
              {/* Between the cards and the settings for the Tab key: what it adds follows the card that was chosen. */}
              <div className="order-first flex flex-col p-2 pe-0">
                <WorkflowStepPalette
                  disabled={running}
                  begun={workflow.steps.some(({ kind }) => ENTRY_KINDS.includes(kind))}
                  follows={(kind) => selected !== undefined && wayAfter(workflow, selected, kind) !== undefined}
                  onAdd={addStep}
                />
              </div>
            </section>
            {pane === 'run' && !call && (
              <WorkflowRunner
                key={workflow.id}
                document={workflow}
                storageReady={storageReady}
                onBusy={onRunning}
                onClose={() => setPane(null)}
              />
            )}
            {pane === 'step' && selected && (
              <WorkflowInspector
                step={selected}
                issue={issueOf(selected)}
                focusToken={focusToken}
                onChange={(update) => change((now) => changeWorkflowStep(now, selected.id, update))}
                onPrepareCall={() => onCalls(selected)}
                onRemove={() => askToRemove(selected.id)}
                onClose={closeStep}
              />
            )}
          </div>
        </div>
      </div>
      <WorkflowTemplatePicker
        open={templatesOpen}
        onOpenChange={setTemplatesOpen}
        onPick={(added, index) => add(added, added.steps[index]?.id)}
      />
      {removing && (
        <ConfirmDialog
          open
          onOpenChange={() => setRemovingId(null)}
          title={t('workflows.remove_step')}
          description={t('workflows.delete_confirm', {
            name: removing.title || t(`workflows.step_${removing.kind}`),
          })}
          confirmLabel={t('common.delete')}
          onConfirm={() => removeStep(removing.id)}
        />
      )}
      <WorkflowDeleteDialog
        workflow={documents.find(({ id }) => id === deletingId)}
        onCancel={() => setDeletingId(null)}
        onDeleted={(id) => {
          // Runs once the dialog reports the deletion, with the id it gives. Clearing `deletingId`
          // closes the dialog, and the selection goes as another workflow now shows.
          forgetWorkflow(id);
          setDeletingId(null);
          select(null);
        }}
      />
    </>
  );
}
