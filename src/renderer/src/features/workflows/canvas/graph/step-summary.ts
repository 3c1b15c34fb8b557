import type { Translate } from '#page/i18n/index.ts';
import { stepSetupIssue } from '../../document/setup-issue.ts';
import { splitScripts } from '../../document/scripts.ts';
import { PEAK_DB, type WorkflowStep } from '../../document/workflow.ts';

const present = (texts: readonly (string | undefined)[], between: string) => texts.filter(Boolean).join(between);

/** A step's settings in a line; empty while one is missing. */
export function stepSummary(step: WorkflowStep, t: Translate, voiceName = ''): string {
  if (stepSetupIssue(step)) return '';
  switch (step.kind) {
    case 'audio':
      return `${t('workflowRun.add_audio')} · ${step.media?.length ?? 0}`;
    case 'translate':
      return present([step.sourceLanguage, step.language], ' → ');
    case 'start': {
      const count = step.scripts?.length || splitScripts(step.text).filter(Boolean).length;
      return `${t('workflowRun.scripts')} · ${count}`;
    }
    case 'end':
      return t('dub.export');
    case 'speak':
    case 'convert':
      return voiceName;
    case 'normalize':
      return `${step.targetDb ?? PEAK_DB.usual} dBFS`;
    case 'transcribe':
      return '';
    case 'call':
      return present([step.phone, step.text], ' · ') || t('workflows.add_details');
    case 'condition':
      return `${t(`workflows.match_${step.match ?? 'contains'}`)} · ${step.text}`;
    case 'agent':
      return step.text || t('workflows.add_details');
  }
}
