/*
 * Compiles the open workflow and the present engines into a plan, sets it against the run that the
 * hook holds, and from the two works out what the main button says and whether it can be pressed.
 * A press goes through `begin`, which prepares a run and either starts it or first asks about the
 * results that would be lost. While the hook is busy, its run is shown as it is and the button
 * only cancels. Saving a result stands apart from this and shares only the error message with it.
 */
import { Download, Play, RotateCcw, Square } from 'lucide-react';
import { useMemo, useState } from 'react';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { EngineNotice } from '#page/components/models/engine-notice.tsx';
import { RoughDraft } from '#page/components/rough-draft.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { useEngines, type EngineList } from '#page/lib/engines/engines.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { saveLocalFile } from '#page/lib/files/save.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { onFirstClick } from '#page/lib/on-first-click.ts';
import { useTranscriptionReadiness } from '#page/lib/transcripts/readiness.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { compileWorkflow, surplusEntry, WorkflowValidationError } from '../document/compile.ts';
import { stepSetupIssue } from '../document/setup-issue.ts';
import type { WorkflowDocument } from '../document/workflow.ts';
import { enginesAtWork } from './engines-at-work.ts';
import { outputName } from './output-name.ts';
import { prepareRun, resultsLost, runOf } from './prepare-run.ts';
import { readableRunError } from './run-error.ts';
import { RunItems } from './run-items.tsx';
import { useWorkflowRun } from './use-workflow-run.ts';
import type { WorkflowRun, WorkflowRunItem } from './workflow-run.ts';

/** Each family with the engine and the model that stand for it now. */
const nameEngines = (engines: EngineList = {}) =>
  Object.entries(engines).map(([family, state]) => {
    // The defaults turn an absent field into null, so a family without an engine or a model still
    // gives a full triple.
    const { active = null, active_model: model = null } = fieldsOf(state);
    return [family, active, model] as const;
  });

/**
 * Gives either `plan` or `invalid` and doesn't throw, as it is called while the component is being
 * drawn. The code in `invalid` becomes the end of a text key, `workflowRun.invalid_…`.
 */
function planOf(document: WorkflowDocument, engines: EngineList | undefined) {
  try {
    return { plan: compileWorkflow(document, enginesAtWork(document.steps, nameEngines(engines))) };
  } catch (error) {
    // Any other failure while compiling counts as a fault of the graph, so there is still a
    // warning to show.
    return { invalid: error instanceof WorkflowValidationError ? error.code : 'graph' };
  }
}

interface WorkflowRunnerProps {
  document: WorkflowDocument;
  /** Nothing is about to be deleted that a run writes. */
  storageReady?: boolean;
  onClose: () => void;
  /** While a run is in progress the workflow can't be changed. */
  onBusy: (busy: boolean) => void;
}

/** Runs the open workflow, and shows what has become of each input. */
export function WorkflowRunner({ document, storageReady = true, onClose, onBusy }: WorkflowRunnerProps) {
  const { t } = useTranslation();
  const engines = useEngines();
  const speechBlocked = useTtsReadiness() !== null;
  const { run, loading, busy, error, setError, start, cancel } = useWorkflowRun(document.id, onBusy);
  const { data: voices } = useProfiles();
  // Remembered so that `plan` stays the same object between drawings; `next` below is worked out
  // anew whenever it changes.
  const compiled = useMemo(() => planOf(document, engines.data), [document, engines.data]);
  const { plan } = compiled;
  // A voice may have been deleted since it was chosen.
  const invalid = compiled.invalid ?? document.steps.map((step) => stepSetupIssue(step, voices)).find(Boolean);
  // Shown only together with `invalid`: it then replaces the general warning by one that names the
  // step.
  const surplus = surplusEntry(document);
  // When `busy` changes, the button that was just pressed is taken off the page and others stand
  // in its place.
  const controls = useFocusOnSuccessor(busy);

  // A `convert` step needs the speech engine as much as `speak` does: either one brings up the
  // notice and waits until speech is ready.
  const speaks = document.steps.some(({ kind }) => kind === 'speak' || kind === 'convert');
  const transcribes = document.steps.some(({ kind }) => kind === 'transcribe');
  const { rough } = useTranscriptionReadiness('accurate', transcribes);
  // Without the engines nobody can tell.
  const current = run && (!engines.data || run.signature === plan?.signature);
  // For a run of the same plan this is what a press would go on with. While busy, or when the plan
  // differs or can't be made, it is the run itself.
  const next = useMemo(
    () => (plan && run?.signature === plan.signature && !busy ? runOf(plan, run) : run),
    [plan, run, busy],
  );
  // Results of the stored run that going on with it would not keep.
  const leftOver = run && next ? resultsLost(run, next) : [];
  const complete = next?.items.every(({ state }) => state === 'done') ?? false;
  // Items that are merely `ready` don't count. With done, failed and ready the button offers a
  // retry; with done and ready alone it offers to resume.
  const halted = next?.items.some(({ state }) => state !== 'done' && state !== 'ready');
  const goesOn = halted ? 'common.retry' : 'common.resume';
  // The order matters: a finished run of a changed workflow is no longer current, so it gives
  // "run" and not "restart".
  const label = !current ? 'workflowRun.run' : complete ? 'workflowRun.restart' : goesOn;
  // The engines have to be loaded, since a plan is compiled even without them, from an empty list,
  // and its signature would then not fit the engines in use.
  const startable = storageReady && plan && !invalid && engines.data && !(speaks && speechBlocked);

  /** The run that waits until somebody has agreed to what it deletes. */
  const [asked, setAsked] = useState<{ run: WorkflowRun; lost: number }>();
  // With `fresh` nothing is handed over from the stored run. The main button asks for that only
  // when a current run is complete, the restart button always.
  function begin(fresh: boolean) {
    if (!startable) return;
    const begun = prepareRun(plan, fresh ? null : run);
    // Counted against the stored run even for a fresh start, as that gives up earlier results too.
    // Without a stored run there is nothing to ask about.
    const lost = run ? resultsLost(run, begun).length : 0;
    // The prepared run is kept with the count, so what starts after the consent is the run that
    // was asked about.
    if (lost > 0) setAsked({ run: begun, lost });
    else void start(plan, begun);
  }

  async function save(result: string | Blob, { name, state, outputStep }: WorkflowRunItem, index: number) {
    const isText = typeof result === 'string';
    // Without an `outputStep` none is found, and the title is the item's name alone. A failed item
    // "intro" whose output comes from a step titled "Clean" is saved under "Clean-intro".
    const step = document.steps.find(({ id }) => id === outputStep);
    // What an unfinished item has so far must not pass for its result.
    const title = state === 'done' || !step ? name : `${step.title || t(`workflows.step_${step.kind}`)}-${name}`;
    const file = isText ? new Blob([result], { type: 'text/plain;charset=utf-8' }) : result;
    // Cleared first, so that a message from an earlier attempt doesn't outlast a save that works.
    setError('');
    try {
      await saveLocalFile(file, outputName(document.name, title, index, isText ? 'txt' : 'wav'));
    } catch (failure) {
      // The caller doesn't wait for the promise, so a failure has to be caught and shown here.
      setError(describeError(failure));
    }
  }

  return (
    <WorkspacePane
      title={t('dub.export')}
      icon={<Download />}
      layout="details"
      belowHeader
      busy={busy}
      onClose={onClose}
      className="grid grid-cols-[minmax(0,1fr)] content-start gap-4"
    >
      {invalid && (
        <Callout
          tone="warning"
          role="alert"
          title={
            surplus
              ? t('workflowRun.one_beginning', { step: surplus.title || t(`workflows.step_${surplus.kind}`) })
              : t(`workflowRun.invalid_${invalid}`)
          }
        />
      )}
      {error && <Callout tone="error" title={readableRunError(t, error)} />}
      {engines.isError && (
        <Callout
          tone="error"
          title={describeError(engines.error)}
          actions={<RetryButton size="sm" onClick={engines.retry} />}
        />
      )}
      {speaks && <EngineNotice />}
      {transcribes && rough && <RoughDraft />}
      <div className="flex gap-2" {...controls}>
        {busy ? (
          <Button variant="secondary" size="lg" className="flex-1" onClick={onFirstClick(cancel)}>
            <Square className="solid" />
            {t('common.cancel')}
          </Button>
        ) : (
          <>
            <Button
              size="lg"
              className="flex-1"
              disabled={!startable || loading}
              onClick={() => begin(Boolean(current && complete))}
            >
              <Play className="solid" />
              {t(label)}
            </Button>
            {next && !complete && (
              <Button variant="outline" size="lg" disabled={!startable} onClick={() => begin(true)}>
                <RotateCcw />
                {t('workflowRun.restart')}
              </Button>
            )}
          </>
        )}
      </div>
      {next && (
        <RunItems
          document={document}
          run={next}
          leftOver={leftOver}
          busy={busy}
          changed={plan !== undefined && !current}
          onExport={(...result) => void save(...result)}
        />
      )}
      {asked && plan && (
        <ConfirmDialog
          open
          onOpenChange={() => setAsked(undefined)}
          title={t('workflowRun.delete_results', { count: asked.lost })}
          description={t('workflowRun.delete_results_hint')}
          confirmLabel={t('workflowRun.delete_and_run')}
          onConfirm={() => void start(plan, asked.run)}
        />
      )}
    </WorkspacePane>
  );
}
