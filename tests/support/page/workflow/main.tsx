/*
 * Builds a workflow of 200 steps and draws it either in the application's workflows page or in the
 * bare library, so that the two can be compared. Both take their steps from the same `workflow`,
 * which has to be complete, and in the library store, before the render in the last line.
 */
import { Background, MiniMap, ReactFlow, useEdgesState, useNodesState } from '@xyflow/react';
import { createRoot } from 'react-dom/client';
import '@xyflow/react/style.css';
import { addWorkflowStep, addWorkflowStepAfter } from '#page/features/workflows/document/edit.ts';
import { setLibrary } from '#page/features/workflows/document/library-store.ts';
import { makeProcessingWorkflow } from '#page/features/workflows/document/make.ts';
import { WorkflowsPage } from '#page/features/workflows/canvas/workflows-page.tsx';
import { barePage } from '../bare-page.tsx';

const STEPS = 200;

let workflow = makeProcessingWorkflow('Large', ['start']);
while (workflow.steps.length < STEPS) {
  const { id } = workflow.steps.at(-1)!;
  // The kind follows from the number of steps so far: odd adds a translation, even a speech step.
  // The next round continues from whichever step is last then.
  const wired = addWorkflowStepAfter(workflow, workflow.steps.length % 2 ? 'translate' : 'speak', id);
  // This second workflow is made only for the place its new step gets; the rest of it is dropped.
  const { position } = addWorkflowStep(workflow, 'end').steps.at(-1)!;
  // `with` gives a copy of the steps in which the last one, just wired in, has the borrowed place.
  workflow = { ...wired, steps: wired.steps.with(-1, { ...wired.steps.at(-1)!, position }) };
}

/** The same steps as the library draws them by itself. */
function Plain() {
  const [nodes, , onNodesChange] = useNodesState(
    workflow.steps.map(({ id, kind, position }) => ({ id, position, data: { label: kind } })),
  );
  const [edges] = useEdgesState(workflow.connections.map((line) => ({ ...line, type: 'smoothstep' })));
  return (
    <ReactFlow nodes={nodes} edges={edges} onNodesChange={onNodesChange} minZoom={0.2} fitView>
      <Background />
      <MiniMap />
    </ReactFlow>
  );
}

window.fetch = () => Promise.resolve(Response.json([]));
setLibrary(() => ({ version: 1, activeId: workflow.id, documents: [workflow] }));

// Only the exact address ending `?plain` chooses the bare library.
createRoot(document.getElementById('root')!).render(barePage(location.search === '?plain' ? Plain : WorkflowsPage));
