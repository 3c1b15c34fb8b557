import type { WorkflowStep } from './workflow.ts';

export type SetupIssue = 'scripts' | 'media' | 'voice' | 'language' | 'condition';

export const lacksLanguage = ({ sourceLanguage, language }: WorkflowStep) =>
  !sourceLanguage || !language || language === 'Auto';

/** What must still be set before a step can run, if anything. Without `voices`, those that are saved aren't known yet. */
export function stepSetupIssue(step: WorkflowStep, voices?: readonly { id: string }[]): SetupIssue | undefined {
  switch (step.kind) {
    case 'start':
      return step.scripts?.length || step.text.trim() ? undefined : 'scripts';
    case 'audio':
      return step.media?.length ? undefined : 'media';
    case 'speak':
    case 'convert':
      return step.voiceId?.trim() && (!voices || voices.some(({ id }) => id === step.voiceId)) ? undefined : 'voice';
    case 'translate':
      return lacksLanguage(step) ? 'language' : undefined;
    case 'condition':
      return step.text.trim() ? undefined : 'condition';
    default:
      return undefined;
  }
}

/** A workflow with a call is no run: it only prepares the call, for which nothing else has to be set up. */
export const callIn = (steps: readonly WorkflowStep[]) => steps.find(({ kind }) => kind === 'call');
