/*
 * Leads from a search or a chosen file to a Python in use, and keeps what the settings show on the
 * way. Every step that asks the host goes through `run`, which lets in one at a time and turns a
 * failure into `message`. A check ends in `stage`; from there `confirm` takes the Python into use,
 * or `reviewRepair` and `installRepair` add what it lacks and stage it again. Tokens travel along
 * in `staged` and `repair`.
 */
import { joinList } from '#page/i18n/joined.ts';
import { useRef, useState } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { mayStopWork } from '#page/lib/backend/stop-question.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { saveNow } from '#page/lib/storage/page-storage.ts';
import { refusal } from '#shared/utils/known-failure.ts';
import type { PythonDiscovery, PythonRepairPlan, PythonRuntimeCheck } from '#shared/wire/python-runtime.ts';
import { pythonFault } from './python-fault.ts';
import { usePythonRuntimeState } from './python-runtime-state.ts';

/**
 * Without the null of a missing bridge: `run` looks for it once, so no step has to.
 */
type Backend = NonNullable<ReturnType<typeof getBridge>>['backend'];
type Candidate = PythonDiscovery['candidates'][number];
/** The tokens are the host's word for what it has checked; each is good for one call. */
type Staged = PythonRuntimeCheck & { token?: string };
/**
 * A plan is of use only with the token that lets it be installed, so here the token is required.
 */
type Repair = PythonRepairPlan & { token: string };

/** What the host has been asked for and not yet answered. */
type Work = 'searching' | 'validating' | 'installing';

/**
 * Null unless there is something to install and leave to do it: a plan with no packages, or one
 * with two packages but no token, both give null.
 */
const repairOf = ({ repairPlan, repairToken }: PythonRuntimeCheck & { repairToken?: string }): Repair | null =>
  repairPlan?.packages.length && repairToken ? { ...repairPlan, token: repairToken } : null;

/** The way from a search to a Python of the user's own in use, one step at a time. The host checks and keeps it. */
export function usePythonRuntime() {
  const { t } = useTranslation();
  const { data: state = null, refetch } = usePythonRuntimeState();
  const [discovery, setDiscovery] = useState<PythonDiscovery | null>(null);
  const [staged, setStaged] = useState<Staged | null>(null);
  const [repair, setRepair] = useState<Repair | null>(null);
  const [message, setMessage] = useState('');
  const [work, setWork] = useState<Work | null>(null);
  // A ref beside the `work` state, because state changes only with the next render. Two clicks
  // before that would both still see null; the ref turns the second away.
  const working = useRef(false);

  /** `explain` puts a refusal into words; else it speaks for itself. */
  async function run(kind: Work, step: (backend: Backend) => Promise<void>, explain = describeError): Promise<void> {
    const backend = getBridge()?.backend;
    if (!backend || working.current) return;
    working.current = true;
    setWork(kind);
    setMessage('');
    try {
      await step(backend);
    } catch (error) {
      setMessage(explain(error));
    } finally {
      working.current = false;
      setWork(null);
    }
  }

  const clear = () => {
    setStaged(null);
    setRepair(null);
  };

  /** Another backend runs afterwards. False: somebody wants to finish something first. */
  async function mayChange(): Promise<boolean> {
    if (!(await mayStopWork())) return false;
    // Asked for only after somebody has agreed to stop. If saving fails, the error ends the step
    // with its text as the message, and the Python in use isn't touched.
    if (state?.builtIn && !(await saveNow())) throw new Error(t('app.quit_unsaved_body'));
    return true;
  }

  // Takes the outcome of a check. One without a path can't be shown or used, so nothing is staged,
  // but its fault is still told. Any earlier repair plan is dropped, as it belonged to the check
  // before.
  function stage(outcome: Staged): void {
    setRepair(null);
    setStaged(outcome.pythonPath ? outcome : null);
    const { ok, missingModules = [] } = outcome;
    if (ok) setMessage(t('settings.python_runtime_ready'));
    else if (missingModules.length > 0)
      setMessage(t('settings.python_runtime_missing', { modules: joinList(missingModules) }));
    else setMessage(pythonFault(outcome));
  }

  return {
    /** Null where the host runs no Python at all. */
    state,
    discovery,
    staged,
    repair,
    message,
    work,
    search: () =>
      run('searching', async (backend) => {
        clear();
        setDiscovery(null);
        setDiscovery(await backend.discoverPythonRuntimes());
      }),
    pick: (candidate: Candidate) =>
      run('validating', async (backend) => {
        // Before the host answers, so a canceled or failed check leaves nothing staged, not the
        // previous choice.
        clear();
        const outcome = await backend.useDiscoveredPythonRuntime(candidate.pythonPath);
        if ('canceled' in outcome) return;
        stage({
          ...outcome,
          pythonPath: outcome.pythonPath || candidate.pythonPath,
          version: outcome.version ?? candidate.version,
        });
      }),
    chooseFile: () =>
      run('validating', async (backend) => {
        clear();
        const outcome = await backend.choosePythonRuntime(t('settings.python_runtime_path_title'));
        if (!('canceled' in outcome)) stage(outcome);
      }),
    confirm: () =>
      run('validating', async (backend) => {
        // A no leaves the Python staged, so it can be confirmed later. After a yes it is unstaged
        // before the call, since its token is spent even if the host refuses; this closure still
        // holds the old `staged`.
        if (!staged?.ok || !staged.token || !(await mayChange())) return;
        setStaged(null);
        const outcome = await backend.confirmPythonRuntime(staged.token);
        const { ok, version = staged.version ?? '' } = outcome;
        if (ok) await refetch();
        setMessage(ok ? t('settings.python_runtime_saved', { version }) : pythonFault(outcome));
      }),
    reviewRepair: () =>
      run('validating', async (backend) => {
        if (!staged) return;
        setRepair(null);
        if (!staged.token) throw refusal('python_selection_expired');
        const outcome = await backend.planPythonRepair(staged.token);
        // With a plan the checked Python stays staged behind it, and comes back into view when the
        // plan is dropped. Without one the new outcome is staged, and for a failed one the text
        // set last replaces the one from `stage`.
        const plan = outcome.ok ? null : repairOf(outcome);
        if (plan) {
          setRepair(plan);
          return;
        }
        stage(outcome);
        if (!outcome.ok) setMessage(t('settings.python_runtime_repair_blocked'));
      }),
    /** The host asks once more, in a window of its own, before it changes anything. */
    installRepair: () =>
      run(
        'installing',
        async (backend) => {
          if (!repair) return;
          setRepair(null);
          const outcome = await backend.installPythonRepair({
            token: repair.token,
            pythonPath: repair.interpreter,
            packages: [...repair.packages],
            dialog: {
              title: t('settings.python_runtime_install_dialog_title'),
              message: t('settings.python_runtime_install_dialog_message'),
              install: t('settings.python_runtime_install_dialog_install'),
              cancel: t('common.cancel'),
            },
          });
          stage(outcome);
          if (outcome.ok) return;
          // Has to follow `stage`, which clears the repair. A failed or canceled install may bring
          // a new plan with a new token, and so can be tried again.
          setRepair(repairOf(outcome));
          setMessage(outcome.canceled ? '' : repairFailure(outcome.outputTail));
        },
        (error) => repairFailure(describeError(error)),
      ),
    dropRepair: () => setRepair(null),
    useManaged: () =>
      run('validating', async (backend) => {
        if (!(await mayChange())) return;
        await backend.useManagedPython();
        await refetch();
        setStaged(null);
        setMessage(t('settings.python_runtime_managed_saved'));
      }),
  };

  function repairFailure(output: string | undefined): string {
    return [t('settings.python_runtime_repair_failed'), output].filter(Boolean).join('\n');
  }
}
