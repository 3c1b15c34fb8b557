import type { KeyboardEvent } from 'react';
import { moveWorkflowSteps, removeWorkflowConnection } from '../../document/edit.ts';
import type { WorkflowDocument } from '../../document/workflow.ts';
import { focusStep } from './focus-step.ts';

const ARROWS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
const STRIDE = 5;

interface GraphKeys {
  workflow: WorkflowDocument;
  onChange: (change: (workflow: WorkflowDocument) => WorkflowDocument) => void;
  onOpen: (stepId: string) => void;
  onClose: () => void;
  onRemove: (stepId: string) => void;
}

/**
 * Keys work on the card or line that has the focus. The library's own delete key is off: it would listen in the whole
 * window, where it deletes a step with all its scripts while somebody is at a button of another panel.
 */
export function graphKeys({ workflow, onChange, onOpen, onClose, onRemove }: GraphKeys) {
  function ofStep(event: KeyboardEvent, id: string): boolean {
    const step = workflow.steps.find((one) => one.id === id);
    if (!step) return false;
    const arrow = ARROWS[event.key];
    if (arrow) {
      const stride = event.shiftKey ? 4 * STRIDE : STRIDE;
      const place = { x: step.position.x + arrow[0] * stride, y: step.position.y + arrow[1] * stride };
      onChange((now) => moveWorkflowSteps(now, new Map([[id, place]])));
    } else if (event.key === 'Enter' || event.key === ' ') onOpen(id);
    else if (event.key === 'Escape') onClose();
    else if (isDelete(event)) onRemove(id);
    else return false;
    return true;
  }

  return (event: KeyboardEvent) => {
    const { target } = event;
    if (!(target instanceof HTMLElement || target instanceof SVGElement)) return;
    const id = target.dataset['id'];
    if (!id || event.ctrlKey || event.metaKey || event.altKey) return;
    if (target.matches('.react-flow__node')) {
      if (ofStep(event, id)) event.preventDefault();
    } else if (target.matches('.react-flow__edge') && isDelete(event)) {
      focusStep(workflow.connections.find((line) => line.id === id)?.source);
      onChange((now) => removeWorkflowConnection(now, id));
    }
  };
}

const isDelete = ({ key }: KeyboardEvent) => key === 'Delete' || key === 'Backspace';
