/*
 * Turns the steps and connections of a workflow into the nodes and edges that React Flow draws.
 * `useStepNodes` asks a memoised maker for one node per step, and `useConnectionLines` maps
 * connections to arrows named after the steps at both ends. Objects are reused while their inputs
 * keep their identity, so a changed step has to be a new object: one mutated in place would keep
 * its old card.
 */
import { joinWay } from '#page/i18n/joined.ts';
import { MarkerType, type Edge, type Node } from '@xyflow/react';
import { useMemo } from 'react';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { callIn, stepSetupIssue, type SetupIssue } from '../../document/setup-issue.ts';
import type { WorkflowDocument, WorkflowStep } from '../../document/workflow.ts';
import { stepSummary } from './step-summary.ts';

export type StepNode = Node<
  { step: WorkflowStep; label: string; issue: SetupIssue | undefined; summary: string },
  'workflowStep'
>;

/** Of a card, in the canvas's own units, like the places of the steps. */
export const CARD = { width: 200, height: 72 } as const;

/** Describes every card and every line to a screen reader. */
export const STEP_KEYS_ID = 'workflow-step-keys';
export const LINE_KEYS_ID = 'workflow-line-keys';

/** A card is made anew only when its own step has changed: typing a name must not draw 200 of them. */
function nodeMaker(t: Translate, runs: boolean, profiles?: readonly VoiceProfile[]) {
  // Keyed by the step object and not by its id, so an edited step misses and an untouched one
  // hits. The weak keys let replaced steps be collected. There is one entry per step: selecting it
  // overwrites the unselected node.
  const made = new WeakMap<WorkflowStep, StepNode>();
  return (step: WorkflowStep, selected: boolean): StepNode => {
    const known = made.get(step);
    if (known?.selected === selected) return known;
    // Undefined while the profiles load or when none matches; `stepSummary` then uses an empty
    // voice name.
    const voice = profiles?.find(({ id }) => id === step.voiceId);
    // `measured` states the size up front, so `CARD` has to agree with what the card really takes
    // up.
    const node: StepNode = {
      id: step.id,
      type: 'workflowStep',
      position: step.position,
      measured: CARD,
      selected,
      ariaRole: 'button',
      domAttributes: {
        'aria-roledescription': undefined,
        'aria-describedby': STEP_KEYS_ID,
        'aria-pressed': selected,
      },
      data: {
        step,
        label: t(`workflows.step_${step.kind}`),
        issue: runs ? stepSetupIssue(step, profiles) : undefined,
        summary: stepSummary(step, t, voice?.name),
      },
    };
    made.set(step, node);
    return node;
  };
}

export function useStepNodes(steps: readonly WorkflowStep[], selectedId: string | null): StepNode[] {
  const { t } = useTranslation();
  const { data: profiles } = useProfiles();
  const runs = !callIn(steps);
  // Labels, issues and summaries depend on more than the step, so a change of language, `runs` or
  // profiles starts a new maker with an empty cache.
  const nodeOf = useMemo(() => nodeMaker(t, runs, profiles), [t, runs, profiles]);
  return useMemo(() => steps.map((step) => nodeOf(step, step.id === selectedId)), [steps, selectedId, nodeOf]);
}

const arrow = { type: MarkerType.ArrowClosed, width: 16, height: 16 };

export function useConnectionLines({ steps, connections }: WorkflowDocument): Edge[] {
  const { t } = useTranslation();
  return useMemo(() => {
    // An empty title falls back to the name of the kind, so a line between untitled steps still
    // has a label.
    const names = new Map(steps.map((step) => [step.id, step.title || t(`workflows.step_${step.kind}`)]));
    return connections.map(({ id, source, target, sourceHandle }) => ({
      id,
      source,
      target,
      sourceHandle: sourceHandle ?? null,
      type: 'smoothstep',
      markerEnd: arrow,
      ariaLabel: joinWay([names.get(source), names.get(target)]),
      domAttributes: { 'aria-roledescription': undefined, 'aria-describedby': LINE_KEYS_ID },
    }));
  }, [steps, connections, t]);
}
