import { ReactFlow, type NodeChangeset, type ReactFlowProps } from '@xyflow/react';
import { useMemo, useState } from 'react';
import type { Position } from '../../document/workflow.ts';
import type { StepNode } from './step-nodes.ts';

interface MovableFlowProps extends Omit<ReactFlowProps<StepNode>, 'nodes' | 'onNodesChange'> {
  nodes: readonly StepNode[];
  onMoved: (places: ReadonlyMap<string, Position>) => void;
}

/**
 * Holds where the cards are while they are dragged; the document, which is stored as a whole, learns of it at the end.
 * Nothing else is drawn anew with every move: a new handler alone would draw every card.
 */
export function MovableFlow({ nodes, onMoved, ...flow }: MovableFlowProps) {
  const [dragged, setDragged] = useState<ReadonlyMap<string, Position> | null>(null);
  const shown = useMemo(
    () =>
      nodes.map((node) => {
        const position = dragged?.get(node.id);
        return position ? { ...node, position } : node;
      }),
    [nodes, dragged],
  );

  function follow(changes: NodeChangeset<StepNode>) {
    const moves = changes.getByType('position').filter(({ position }) => position);
    if (moves.length === 0) return;
    const places = new Map(moves.map(({ id, position }) => [id, position!]));
    const held = moves.some(({ dragging }) => dragging);
    setDragged(held ? places : null);
    if (!held) onMoved(places);
  }

  return <ReactFlow nodes={shown} onNodesChange={follow} {...flow} />;
}
