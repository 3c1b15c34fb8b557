import { Workflow } from 'lucide-react';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { WorkflowCanvas } from './workflow-canvas.tsx';

/** Workflows: drawn once, and run again and again. */
export function WorkflowsPage() {
  const { t } = useTranslation();
  return (
    <>
      <WorkspaceHeader>
        <Workflow aria-hidden className="text-icon-muted" />
        <h1>{t('workflows.title')}</h1>
      </WorkspaceHeader>
      <WorkflowCanvas />
    </>
  );
}
