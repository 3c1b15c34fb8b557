import { describeError } from '#page/lib/api/api-error.ts';
import { WorkflowValidationError, type WorkflowRunPlan } from '../document/compile.ts';
import type { WorkflowStep } from '../document/workflow.ts';
import { matchesCondition } from './matches-condition.ts';
import { copyRun, type WorkflowRun, type WorkflowRunItem } from './workflow-run.ts';

/** `keptAt` is told where the backend has a new sound before that has arrived here. */
type Operation<From, To> = (
  value: From,
  step: WorkflowStep,
  signal: AbortSignal,
  keptAt: (address: string) => Promise<void>,
) => Promise<To>;

export interface WorkflowOperations {
  /** Of a clip, by its id. */
  loadAudio: (mediaId: string) => Promise<Blob>;
  /** A sound that the backend has made before; null when it is gone. */
  loadKept: (address: string, signal: AbortSignal) => Promise<Blob | null>;
  speak: Operation<string, Blob>;
  normalize: Operation<Blob, Blob>;
  transcribe: Operation<Blob, string>;
  translate: Operation<string, string>;
  convert: Operation<Blob, Blob>;
}

/** Stores the run as it is now. Work goes on only once it has ended. */
type Checkpoint = (run: WorkflowRun) => Promise<void>;

function perform(
  operations: WorkflowOperations,
  value: string | Blob,
  step: WorkflowStep,
  signal: AbortSignal,
  keptAt: (address: string) => Promise<void>,
): Promise<string | Blob> {
  if (typeof value === 'string') {
    if (step.kind === 'speak' || step.kind === 'translate') return operations[step.kind](value, step, signal, keptAt);
  } else if (step.kind === 'normalize' || step.kind === 'transcribe' || step.kind === 'convert')
    return operations[step.kind](value, step, signal, keptAt);
  throw new WorkflowValidationError('unsupported');
}

/** A translated text says less about its language than the step that has made it. */
const inLanguage = (step: WorkflowStep, language: string | undefined): WorkflowStep =>
  step.kind === 'speak' && language && (step.language || 'Auto') === 'Auto' ? { ...step, language } : step;

function keep(item: WorkflowRunItem, stepId: string, value: string | Blob): void {
  if (typeof value === 'string' ? !value.trim() : value.size === 0) throw new Error('workflowRun.incomplete');
  if (typeof value === 'string') (item.texts ??= {})[stepId] = value;
  else item.audio[stepId] = value;
}

/**
 * Takes one input after the other through the plan, one step at a time, so that no two models compete for the
 * machine. What a step has made is stored before the next begins, and never made again. The first failure ends it all.
 */
export async function executeWorkflow(
  plan: WorkflowRunPlan,
  run: WorkflowRun,
  operations: WorkflowOperations,
  signal: AbortSignal,
  checkpoint: Checkpoint,
): Promise<WorkflowRun> {
  const steps = new Map(plan.steps.map((step) => [step.id, step]));
  const [entry] = plan.steps as [WorkflowStep];
  const save = () => {
    run.updatedAt = Date.now();
    return checkpoint(copyRun(run));
  };

  async function begin(item: WorkflowRunItem): Promise<string | Blob> {
    if (item.sourceId === undefined) {
      item.texts![entry.id] = item.text;
      return item.text;
    }
    const clip = (item.audio[entry.id] ??= await operations.loadAudio(item.sourceId));
    await save();
    return clip;
  }

  /** What was made for this step when the run ended before it had arrived. */
  const madeBefore = async ({ arriving }: WorkflowRunItem, stepId: string) =>
    arriving?.stepId === stepId ? await operations.loadKept(arriving.address, signal) : null;

  async function complete(item: WorkflowRunItem): Promise<void> {
    signal.throwIfAborted();
    const texts = (item.texts ??= {});
    let value = await begin(item);
    /** Of the text, where it is known. */
    let language: string | undefined;
    let step = steps.get(plan.next[entry.id]!)!;
    while (step.kind !== 'end') {
      const branches = plan.branches[step.id];
      if (branches) {
        step = steps.get(branches[matchesCondition(step, value as string) ? 'yes' : 'no'])!;
        continue;
      }
      signal.throwIfAborted();
      item.stepId = step.id;
      item.state = 'running';
      await save();
      const stepId = step.id;
      const keptAt = async (address: string) => {
        item.arriving = { stepId, address };
        await save();
      };
      const made = texts[stepId] ?? item.audio[stepId];
      value =
        made ??
        (await madeBefore(item, stepId)) ??
        (await perform(operations, value, inLanguage(step, language), signal, keptAt));
      if (typeof value === 'string') language = step.kind === 'translate' ? step.language : undefined;
      if (made === undefined) keep(item, stepId, value);
      delete item.arriving;
      item.outputStep = stepId;
      await save();
      step = steps.get(plan.next[step.id]!)!;
    }
    signal.throwIfAborted();
    item.outputStep ??= entry.id;
    item.state = 'done';
    item.stepId = step.id;
    await save();
  }

  await save();
  for (const item of run.items) {
    if (item.state === 'done') continue;
    try {
      await complete(item);
    } catch (error) {
      item.state = signal.aborted ? 'cancelled' : 'failed';
      if (signal.aborted) delete item.error;
      else item.error = describeError(error);
      await save();
      break;
    }
  }
  return run;
}
