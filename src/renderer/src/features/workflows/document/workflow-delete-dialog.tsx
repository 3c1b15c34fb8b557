/*
 * Asks about one workflow and, on consent, deletes its stored run before handing the id to the
 * caller.
 */
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { deleteWorkflowRun } from './artifacts.ts';
import type { WorkflowDocument } from './workflow.ts';

interface WorkflowDeleteDialogProps {
  /** Absent: nothing is asked. */
  workflow: WorkflowDocument | undefined;
  onCancel: () => void;
  onDeleted: (id: string) => void;
}

export function WorkflowDeleteDialog({ workflow, onCancel, onDeleted }: WorkflowDeleteDialogProps) {
  const { t } = useTranslation();
  if (!workflow) return null;
  const { id, name } = workflow;
  return (
    <ConfirmDialog
      key={id}
      open
      onOpenChange={onCancel}
      title={t('workflows.delete')}
      description={t('workflows.delete_confirm', { name })}
      confirmLabel={t('common.delete')}
      onConfirm={async () => {
        // `onDeleted` comes after the awaited deletion, so when that rejects the caller isn't told
        // and keeps the workflow in its list.
        await deleteWorkflowRun(id);
        onDeleted(id);
      }}
    />
  );
}
