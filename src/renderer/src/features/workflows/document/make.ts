/*
 * Builds steps, connections and whole workflows as plain objects with random ids, and stores
 * nothing. The makers of workflows lay out their steps in a list, and `chain` wires them in that
 * order, so the order of the list decides how a run goes.
 */
import type { Position, StepKind, WorkflowConnection, WorkflowDocument, WorkflowStep } from './workflow.ts';

const newId = () => crypto.randomUUID();

/**
 * `sourceHandle` is left out rather than set empty, because `lineFrom` looks for a plain output by
 * comparing it with undefined.
 */
export const makeConnection = (source: string, target: string, sourceHandle?: string): WorkflowConnection => ({
  id: newId(),
  source,
  target,
  ...(sourceHandle && { sourceHandle }),
});

export const makeStep = (kind: StepKind, position: Position): WorkflowStep => ({
  id: newId(),
  kind,
  position,
  title: '',
  text: '',
  phone: '',
});

/**
 * After `slice(1)`, `index` points at the step before: three steps give the connections 0 to 1 and
 * 1 to 2, a single step gives none.
 */
const chain = (steps: readonly WorkflowStep[]) =>
  steps.slice(1).map((step, index) => makeConnection(steps[index]!.id, step.id));

const makeDocument = (name: string, steps: WorkflowStep[]): WorkflowDocument => ({
  id: newId(),
  name,
  updatedAt: Date.now(),
  steps,
  connections: chain(steps),
});

export function makeWorkflow(name: string, autoNamed = false): WorkflowDocument {
  const steps = [
    makeStep('start', { x: 40, y: 80 }),
    makeStep('speak', { x: 315, y: 80 }),
    makeStep('end', { x: 590, y: 80 }),
  ];
  return { ...makeDocument(name, steps), autoNamed };
}

export function makeCallWorkflow(name: string, brief: string): WorkflowDocument {
  const workflow = makeWorkflow(name);
  // The step keeps its id while its kind changes, so the connections already made still hold.
  return {
    ...workflow,
    steps: workflow.steps.map((step) =>
      step.kind === 'speak' ? { ...step, kind: 'call', title: name, text: brief } : step,
    ),
  };
}

export function makeSpeechWorkflow(name: string, script: string, cleanup = false): WorkflowDocument {
  // The empty `voiceId` fails the voice check in `compileWorkflow` until one is chosen. With
  // `cleanup`, the end moves one column of 275 on, from 590 to 865.
  const steps: WorkflowStep[] = [
    { ...makeStep('start', { x: 40, y: 80 }), text: script },
    { ...makeStep('speak', { x: 315, y: 80 }), voiceId: '', language: 'Auto', speed: 1 },
    ...(cleanup ? [makeStep('normalize', { x: 590, y: 80 })] : []),
    makeStep('end', { x: cleanup ? 865 : 590, y: 80 }),
  ];
  return makeDocument(name, steps);
}

/** Steps one after the other, two in a row. */
export const makeProcessingWorkflow = (name: string, kinds: readonly StepKind[]): WorkflowDocument =>
  makeDocument(
    name,
    kinds.map((kind, index) => ({
      ...makeStep(kind, { x: 40 + (index % 2) * 290, y: 80 + Math.floor(index / 2) * 160 }),
      language: kind === 'translate' ? 'Spanish' : 'Auto',
      sourceLanguage: 'English',
      provider: 'argos',
    })),
  );
