/*
 * Offers a select with the steps that can follow, and connects the chosen one. The whole workflow
 * is read from the library store, since the possible targets depend on the other steps, and the
 * change goes back through `changeWorkflow`. A condition gets one select per branch and other
 * kinds get one; an end step, or a step that nothing can follow, gets none.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { useStore } from 'zustand';
import { useTranslation } from '#page/i18n/index.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { changeWorkflow } from '../../document/library-changes.ts';
import { libraryStore } from '../../document/library-store.ts';
import { lineFrom, possibleNextSteps, setNextStep } from '../../document/next-steps.ts';
import { CONDITION_BRANCHES, type ConditionBranch, type WorkflowStep } from '../../document/workflow.ts';
import { stepSummary } from '../graph/step-summary.ts';
import { SelectSetting } from './setting.tsx';

/** Connects a step with others that are there already, for whoever can't draw a line between the cards. */
export function NextStep({ step }: { step: WorkflowStep }) {
  const { t } = useTranslation();
  const { data: profiles } = useProfiles();
  const workflow = useStore(libraryStore, ({ library }) => library.documents.find(({ id }) => id === library.activeId));
  if (!workflow || step.kind === 'end') return null;

  const steps = possibleNextSteps(workflow, step);
  if (steps.length === 0) return null;
  const nameOf = ({ title, kind }: WorkflowStep) => title || t(`workflows.step_${kind}`);
  // Untitled steps of one kind share a name. Only then is the summary added, so two "Speak"
  // entries can be told apart by their voices while a unique name stays short.
  const options = steps.map((one) => {
    const name = nameOf(one);
    const isAlone = steps.every((other) => other === one || nameOf(other) !== name);
    const summary = isAlone ? '' : stepSummary(one, t, profiles?.find(({ id }) => id === one.voiceId)?.name);
    return { value: one.id, label: summary ? joinFacts([name, summary]) : name };
  });

  const connect = (nextId: string, branch?: ConditionBranch) =>
    changeWorkflow(workflow.id, (document) => setNextStep(document, step.id, nextId, branch));
  // The single `undefined` sends a step without branches through the same map once.
  const branches = step.kind === 'condition' ? CONDITION_BRANCHES : [undefined];
  // The value is looked up among the options, so a missing line, or one to a step that isn't
  // offered, gives an empty value and not an id without an option.
  return branches.map((branch) => (
    <SelectSetting
      key={branch ?? ''}
      label={branch ? t('workflows.connect_branch', { branch: t(`common.${branch}`) }) : t('workflows.connect')}
      value={steps.find(({ id }) => id === lineFrom(workflow, step.id, branch)?.target)?.id ?? ''}
      options={options}
      placeholder={t('workflows.choose_step')}
      onChange={(nextId) => connect(nextId, branch)}
    />
  ));
}
