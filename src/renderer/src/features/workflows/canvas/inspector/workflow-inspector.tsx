/*
 * Draws the panel of one step, from a warning about its setup down to its removal. It keeps no
 * copy of the step: fields show what `step` holds and send their changes up through `onChange`,
 * which `WorkflowInputs` is given as well. `NextStep` gets only the step, because a connection
 * belongs to the workflow and is changed through the library store.
 */
import { Phone, Trash2 } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Field, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { StepChange } from '../../document/edit.ts';
import type { SetupIssue } from '../../document/setup-issue.ts';
import { STEP_ICONS } from '../../document/step-icons.ts';
import { LIMITS, TEXT_KINDS, type WorkflowStep } from '../../document/workflow.ts';
import { NextStep } from './next-step.tsx';
import { WorkflowInputs } from './workflow-inputs.tsx';

interface WorkflowInspectorProps {
  step: WorkflowStep;
  /**
   * Ends the translation key of the warning, `workflowRun.invalid_…`, so a new kind of issue needs
   * a text under that key. Undefined shows no warning.
   */
  issue: SetupIssue | undefined;
  /** Each new number but 0 moves the focus into the panel. */
  focusToken: number;
  onChange: (change: StepChange) => void;
  /** Takes a call to the page where calls are made. */
  onPrepareCall: () => void;
  onRemove: () => void;
  onClose: () => void;
}

/** Names and sets up the selected step. */
export function WorkflowInspector({
  step,
  issue,
  focusToken,
  onChange,
  onPrepareCall,
  onRemove,
  onClose,
}: WorkflowInspectorProps) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  const name = useRef<HTMLInputElement>(null);
  // Depends on the number alone, so showing another step doesn't by itself pull the focus out of
  // the canvas. Going from 1 to 2 focuses the name field; further renders with 2 leave the focus
  // where it is.
  useEffect(() => {
    if (focusToken) name.current?.focus();
  }, [focusToken]);
  // Also the placeholder of the name field, as an untitled step goes by the name of its kind on
  // lines and in the choice of a next step.
  const label = t(`workflows.step_${step.kind}`);
  const Icon = STEP_ICONS[step.kind];
  // `WorkflowInputs` is keyed by the step's id because two steps of one kind would otherwise share
  // its state: a half-typed number or the list of left-out files would carry over to the next
  // step. The new key also unmounts `ImportedFiles`, which is how a running import learns that
  // nobody waits for it. For a call, the shared `text` field is labelled as the brief, and the
  // button to prepare it appears only where the page for calls exists.
  return (
    <WorkspacePane
      title={label}
      label={t('workflows.inspector')}
      icon={<Icon />}
      layout="details"
      belowHeader
      keepsFocus
      onClose={onClose}
      closesOnEscape
      className="grid grid-cols-[minmax(0,1fr)] content-start gap-4"
    >
      {issue && <Callout tone="warning" title={t(`workflowRun.invalid_${issue}`)} />}
      <Field>
        <FieldLabel>{t('workflows.step_name')}</FieldLabel>
        <Input
          ref={name}
          dir="auto"
          maxLength={LIMITS.name}
          placeholder={label}
          value={step.title}
          onValueChange={(title) => onChange({ title })}
        />
      </Field>
      {step.kind === 'call' && (
        <Field>
          <FieldLabel>{t('calls.number_label')}</FieldLabel>
          <Input
            type="tel"
            dir="ltr"
            maxLength={LIMITS.phone}
            value={step.phone}
            onValueChange={(phone) => onChange({ phone })}
          />
        </Field>
      )}
      {TEXT_KINDS.includes(step.kind) && (
        <Field>
          <FieldLabel>{t(step.kind === 'call' ? 'calls.brief_label' : 'workflows.instructions')}</FieldLabel>
          <FieldTextarea
            rows={5}
            maxLength={LIMITS.text}
            value={step.text}
            onValueChange={(text) => onChange({ text })}
          />
        </Field>
      )}
      <WorkflowInputs key={step.id} step={step} onChange={onChange} />
      <NextStep step={step} />
      {step.kind === 'call' && hasPage('/calls') && (
        <Button variant="outline" className="justify-self-start" onClick={onPrepareCall}>
          <Phone aria-hidden />
          {t('workflows.prepare_call')}
        </Button>
      )}
      <Button
        variant="ghost"
        className="flush-start justify-self-start text-muted-foreground hover:text-foreground"
        onClick={onRemove}
      >
        <Trash2 />
        {t('workflows.remove_step')}
      </Button>
    </WorkspacePane>
  );
}
