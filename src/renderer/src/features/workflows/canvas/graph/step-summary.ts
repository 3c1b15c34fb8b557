/*
 * Gives the short line of settings that a card shows and that tells steps of the same name apart
 * in the choice of a next step. It is one function without state: an incomplete step ends it
 * early, otherwise the kind decides which fields are used.
 */
import { isolate } from '#page/lib/format/isolate.ts';
import { languageLabel } from '#page/lib/languages/name-languages.ts';
import { joinFacts, joinWay } from '#page/i18n/joined.ts';
import { i18n, type Translate } from '#page/i18n/index.ts';
import { stepSetupIssue } from '../../document/setup-issue.ts';
import { splitScripts } from '../../document/scripts.ts';
import { PEAK_DB, type WorkflowStep } from '../../document/workflow.ts';

/** A step's settings in a line; empty while one is missing. */
export function stepSummary(step: WorkflowStep, t: Translate, voiceName = ''): string {
  if (stepSetupIssue(step)) return '';
  switch (step.kind) {
    case 'audio':
      return joinFacts([t('workflowRun.add_audio'), String(step.media?.length ?? 0)]);
    case 'translate':
      return joinWay([step.sourceLanguage, step.language].map((name) => name && languageLabel(name, i18n.language)));
    case 'start': {
      // Imported scripts count before typed text. Without them the text is split and empty pieces
      // are dropped, so the pieces "a", "" and "b" count as 2.
      const count = step.scripts?.length || splitScripts(step.text).filter(Boolean).length;
      return joinFacts([t('workflowRun.scripts'), String(count)]);
    }
    case 'end':
      return t('dub.export');
    case 'speak':
    case 'convert':
      return voiceName;
    case 'normalize':
      // `??` keeps a target of 0, which `||` would replace with the usual one.
      return isolate(`${step.targetDb ?? PEAK_DB.usual} dBFS`);
    case 'transcribe':
      return '';
    case 'call':
      return joinFacts([step.phone, step.text]) || t('workflows.add_details');
    case 'condition':
      return joinFacts([t(`workflows.match_${step.match ?? 'contains'}`), step.text]);
    case 'agent':
      return step.text || t('workflows.add_details');
  }
}
