import { Download } from 'lucide-react';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { WorkflowDocument } from '../document/workflow.ts';

interface WorkflowRunnerProps {
  document: WorkflowDocument;
  /** Nothing is about to be deleted that a run writes. */
  storageReady?: boolean;
  onClose: () => void;
  /** While a run is in progress the workflow can't be changed. */
  onBusy: (busy: boolean) => void;
}

export function WorkflowRunner({ onClose }: WorkflowRunnerProps) {
  const { t } = useTranslation();
  return (
    <WorkspacePane title={t('dub.export')} icon={<Download />} layout="details" belowHeader onClose={onClose}>
      {null}
    </WorkspacePane>
  );
}
