import type { WorkflowStep } from '../document/workflow.ts';

/** Capital letters make no difference, and no language's rules: a workflow goes the same way on every computer. */
const plain = (text: string) => text.trim().toLowerCase();

export function matchesCondition(step: WorkflowStep, value: string): boolean {
  const phrase = plain(step.text);
  const text = plain(value);
  switch (step.match) {
    case 'equals':
      return text === phrase;
    case 'starts':
      return text.startsWith(phrase);
    case 'ends':
      return text.endsWith(phrase);
    default:
      return text.includes(phrase);
  }
}
