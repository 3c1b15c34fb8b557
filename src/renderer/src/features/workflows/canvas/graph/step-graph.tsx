/*
 * Draws a workflow as a React Flow canvas and turns gestures on it into changes of the document.
 * `StepGraph` supplies the provider that the hooks in `Graph` depend on, and `Graph` derives cards
 * and lines from `workflow`. It keeps no copy of the document: moves and new connections leave as
 * functions through `onChange`, selection through `onSelect` and a dropped kind through `onAdd`,
 * and the outcome comes back as new props. While `locked`, dragging, connecting, keys and drops
 * are off, but the canvas can still be panned and zoomed.
 */
import {
  Background,
  BackgroundVariant,
  MiniMap,
  ReactFlowProvider,
  useReactFlow,
  useViewportStore,
} from '@xyflow/react';
import type { DragEvent } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { connectWorkflowSteps, moveWorkflowSteps } from '../../document/edit.ts';
import { STEP_KINDS, type Position, type StepKind, type WorkflowDocument } from '../../document/workflow.ts';
import { STEP_DRAG_TYPE } from '../step-palette.tsx';
import { graphKeys } from './graph-keys.ts';
import { MovableFlow } from './movable-flow.tsx';
import { FitWorkflowOnOpen, ZOOM } from './opening-view.ts';
import { StepCard } from './step-card.tsx';
import './step-graph.css';
import { CARD, LINE_KEYS_ID, STEP_KEYS_ID, useConnectionLines, useStepNodes } from './step-nodes.ts';
import { useRevealStep } from './use-reveal-step.ts';
import { ZoomControls } from './zoom-controls.tsx';

/**
 * Stays outside the component to keep its identity between renders; React Flow warns about a new
 * `nodeTypes` object and does its work again.
 */
const nodeTypes = { workflowStep: StepCard };
const openingView = { x: 64, y: 40, zoom: 0.95 };

interface StepGraphProps {
  workflow: WorkflowDocument;
  selectedId: string | null;
  /** Nothing can be changed while the workflow runs. */
  locked: boolean;
  /**
   * Receives a function from document to document, so a handler need not build its result from the
   * `workflow` it was rendered with.
   */
  onChange: (change: (workflow: WorkflowDocument) => WorkflowDocument) => void;
  /**
   * `byKeyboard` is passed as true by the key handler's `onOpen`; clicks leave it out.
   */
  onSelect: (stepId: string | null, byKeyboard?: boolean) => void;
  onRemove: (stepId: string) => void;
  onAdd: (kind: StepKind, position: Position) => void;
}

/** A workflow as cards and lines, which are moved, wired and deleted there. */
export function StepGraph(props: StepGraphProps) {
  const { t } = useTranslation();
  // Keyed by the workflow's id, so another workflow mounts a fresh canvas instead of inheriting
  // the viewport of the last one. The hidden paragraphs are what `aria-describedby` on cards and
  // lines points to; hidden text still serves as a description.
  return (
    <ReactFlowProvider key={props.workflow.id}>
      <Graph {...props} />
      <p id={STEP_KEYS_ID} hidden>
        {t('workflows.step_keys')}
      </p>
      <p id={LINE_KEYS_ID} hidden>
        {t('workflows.line_keys')}
      </p>
    </ReactFlowProvider>
  );
}

function Graph({ workflow, selectedId, locked, onChange, onSelect, onRemove, onAdd }: StepGraphProps) {
  const { t } = useTranslation();
  const { screenToFlowPosition } = useReactFlow();
  // The selector gives a boolean, so panning and zooming cause a render here only when the zoom
  // crosses 0.35. `transform` holds x, y and zoom: at 0.3 `data-far` is true, at 0.35 it is false.
  const far = useViewportStore(({ transform }) => transform[2] < 0.35);
  const reveal = useRevealStep(selectedId);
  const nodes = useStepNodes(workflow.steps, selectedId);
  const lines = useConnectionLines(workflow);

  function drop(event: DragEvent) {
    // The dragged string has to equal one of the known kinds, so any other payload ends here
    // without a step.
    const kind = STEP_KINDS.find((one) => one === event.dataTransfer.getData(STEP_DRAG_TYPE));
    if (!kind || locked) return;
    event.preventDefault();
    const { x, y } = screenToFlowPosition({ x: event.clientX, y: event.clientY });
    // A step's position is the top left corner of its card, so half a card is taken off to centre
    // it under the pointer: a drop at (300, 200) gives (200, 164).
    onAdd(kind, { x: x - CARD.width / 2, y: y - CARD.height / 2 });
  }

  return (
    <MovableFlow
      className="step-graph"
      data-far={far}
      dir="ltr"
      nodes={nodes}
      edges={lines}
      nodeTypes={nodeTypes}
      defaultViewport={openingView}
      minZoom={ZOOM.least}
      maxZoom={ZOOM.most}
      nodesDraggable={!locked}
      nodesConnectable={!locked}
      elementsSelectable={!locked}
      edgesReconnectable={false}
      selectNodesOnDrag={false}
      nodeDragThreshold={3}
      paneDragThreshold={3}
      connectOnClick={false}
      disableKeyboardA11y
      deleteKeyCode={null}
      selectionKeyCode={null}
      multiSelectionKeyCode={null}
      panActivationKeyCode={null}
      defaultMarkerColor={null}
      attributionPosition="bottom-center"
      ariaLabelConfig={{ 'minimap.ariaLabel': t('workflows.overview') }}
      onMoved={(places) => onChange((now) => moveWorkflowSteps(now, places))}
      onNodeClick={(_, { id }) => !locked && onSelect(id)}
      onPaneClick={() => onSelect(null)}
      onConnect={({ source, target, sourceHandle }) =>
        onChange((now) => connectWorkflowSteps(now, source, target, sourceHandle))
      }
      onFocus={({ target }) => {
        // Focus bubbles in React, so the target can be anything within the canvas. The selector
        // lets through only a card with visible focus, which may lie out of view without being
        // selected.
        if (target.matches('.react-flow__node:focus-visible')) reveal(target.dataset['id']!);
      }}
      onKeyDown={
        locked
          ? undefined
          : graphKeys({
              workflow,
              onChange,
              onRemove,
              onOpen: (id) => onSelect(id, true),
              onClose: () => onSelect(null),
            })
      }
      onDragOver={(event) => {
        // During a drag the browser reveals the types but not the data, so the kind itself is
        // checked in `drop`. Without `preventDefault` here the browser would refuse the drop and
        // `onDrop` would not fire.
        if (locked || !event.dataTransfer.types.includes(STEP_DRAG_TYPE)) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'copy';
      }}
      onDrop={drop}
    >
      <Background variant={BackgroundVariant.Dots} gap={20} size={1.2} />
      <ZoomControls />
      <MiniMap pannable zoomable style={{ width: 136, height: 84 }} />
      <FitWorkflowOnOpen />
    </MovableFlow>
  );
}
