/*
 * Lists the workflows that a user can start from, in three groups, with their texts already
 * translated. Each entry carries a `create` function instead of a document, so building the list
 * makes no workflows. Two local helpers fill in the entries: `template` for all of them, and
 * `call` on top of it for those that differ only in their texts.
 */
import { ArrowLeftRight, Languages, MessageSquare, Mic, Phone, WandSparkles, type LucideIcon } from 'lucide-react';
import type { Translate } from '#page/i18n/index.ts';
import { makeCallWorkflow, makeProcessingWorkflow, makeSpeechWorkflow } from '../document/make.ts';
import type { WorkflowDocument } from '../document/workflow.ts';

export interface WorkflowTemplate {
  id: string;
  /** Also that of the workflow made from it. */
  name: string;
  icon: LucideIcon;
  description: string;
  /**
   * Runs the maker again at each call, with the translated name bound in.
   */
  create: () => WorkflowDocument;
  /** The place of the step to begin with. */
  selected: number;
}

export interface TemplateGroup {
  /**
   * The picker compares this id with 'calls' to hide that group, so a change here has to be made
   * there too.
   */
  id: 'narration' | 'audio' | 'calls';
  name: string;
  templates: WorkflowTemplate[];
}

/**
 * Each id completes a translation key, `workflows.template_` and the id, so a new one needs its
 * description in the translations.
 */
type TemplateId =
  | 'recipe'
  | 'clean_recipe'
  | 'transcription'
  | 'conversion'
  | 'localization'
  | 'restaurant'
  | 'reschedule'
  | 'hours';

export function workflowTemplates(t: Translate): TemplateGroup[] {
  // The name goes in once and is used twice, for the card and for the workflow. `selected` is an
  // index into the steps of the made document; left out, it is 0, the first step.
  const template = (
    id: TemplateId,
    name: string,
    icon: LucideIcon,
    make: (name: string) => WorkflowDocument,
    selected = 0,
  ): WorkflowTemplate => ({
    id,
    name,
    icon,
    description: t(`workflows.template_${id}`),
    create: () => make(name),
    selected,
  });
  // One id leads to three texts: 'hours' reads `calls.example_hours` for the name,
  // `calls.example_hours_brief` for the brief and `workflows.template_hours` for the description.
  // The final 1 selects the second step.
  const call = (id: 'restaurant' | 'reschedule' | 'hours') => {
    const make = (name: string) => makeCallWorkflow(name, t(`calls.example_${id}_brief`));
    return template(id, t(`calls.example_${id}`), Phone, make, 1);
  };
  // Shared by both narration templates, which differ in the third argument to
  // `makeSpeechWorkflow`.
  const sample = t('workflowRun.sample');
  return [
    {
      id: 'narration',
      name: t('workflows.group_narration'),
      templates: [
        template('recipe', t('workflowRun.recipe'), MessageSquare, (name) => makeSpeechWorkflow(name, sample)),
        template('clean_recipe', t('workflowRun.clean_recipe'), WandSparkles, (name) =>
          makeSpeechWorkflow(name, sample, true),
        ),
      ],
    },
    {
      id: 'audio',
      name: t('workflows.group_audio'),
      templates: [
        template('transcription', t('workflowRun.transcription_recipe'), Mic, (name) =>
          makeProcessingWorkflow(name, ['audio', 'transcribe', 'end']),
        ),
        template('conversion', t('workflowRun.conversion_recipe'), ArrowLeftRight, (name) =>
          makeProcessingWorkflow(name, ['audio', 'convert', 'end']),
        ),
        template('localization', t('workflowRun.localization_recipe'), Languages, (name) =>
          makeProcessingWorkflow(name, ['audio', 'transcribe', 'translate', 'speak', 'end']),
        ),
      ],
    },
    {
      id: 'calls',
      name: t('workflows.group_calls'),
      templates: [call('restaurant'), call('reschedule'), call('hours')],
    },
  ];
}
