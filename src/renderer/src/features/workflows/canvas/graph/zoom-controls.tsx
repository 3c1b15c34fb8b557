/*
 * Puts buttons for zooming and for showing the whole workflow in a corner of the canvas; they act
 * through React Flow's hooks, so they have to stand within its provider.
 */
import { Panel, useReactFlow, useViewportStore } from '@xyflow/react';
import { Maximize, Minus, Plus } from 'lucide-react';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PADDING, ZOOM } from './opening-view.ts';

export function ZoomControls() {
  const { t } = useTranslation();
  const { zoomIn, zoomOut, fitView } = useReactFlow();
  // Subscribed to, so that zooming by wheel or pinch also updates which buttons are disabled.
  const zoom = useViewportStore(({ transform }) => transform[2]);
  // `maxZoom: 1` keeps a workflow of few cards from being enlarged beyond its natural size.
  return (
    <Panel position="bottom-left" className="flex rounded-md border bg-card">
      <IconTool label={t('workflows.zoom_in')} disabled={zoom >= ZOOM.most} onClick={() => void zoomIn()}>
        <Plus />
      </IconTool>
      <IconTool label={t('workflows.zoom_out')} disabled={zoom <= ZOOM.least} onClick={() => void zoomOut()}>
        <Minus />
      </IconTool>
      <IconTool label={t('workflows.show_all')} onClick={() => void fitView({ padding: PADDING, maxZoom: 1 })}>
        <Maximize />
      </IconTool>
    </Panel>
  );
}
