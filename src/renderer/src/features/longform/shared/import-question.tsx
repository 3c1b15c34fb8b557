/*
 * Asks whether a document that was already read may replace the present text, and passes it on
 * when confirmed. The dialog is open as long as `waiting` is set, so the owner closes it by
 * setting that to null in `onClose`.
 */
import { useState } from 'react';
import { Callout } from '#page/components/ui/callout.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import type { ReadDocument } from '#page/lib/longform/read-document.ts';
import type { WaitingImport } from './use-file-import.ts';

interface ImportQuestionProps {
  mode: ProjectMode;
  waiting: WaitingImport | null;
  onTake: (document: ReadDocument) => void;
  onClose: () => void;
}

/** Asked once the file was read: one that can't be read replaces nothing. */
export function ImportQuestion({ mode, waiting, onTake, onClose }: ImportQuestionProps) {
  const { t } = useTranslation();
  // Its words stay while it fades.
  const [{ name, warning }, setShown] = useState<Pick<WaitingImport, 'name' | 'warning'>>({ name: '', warning: null });
  // React allows setting state during rendering if a condition ends it: after the copy both fields
  // match, and no further round follows. With `waiting` null nothing is copied, so the last words
  // remain.
  if (waiting && (waiting.name !== name || waiting.warning !== warning)) setShown(waiting);
  const story = mode === 'stories';
  return (
    <ConfirmDialog
      open={waiting !== null}
      onOpenChange={(open) => !open && onClose()}
      title={t('audiobook.import')}
      description={t(story ? 'stories.importReplaces' : 'audiobook.import_replaces', { name })}
      confirmLabel={t(story ? 'stories.importConfirm' : 'audiobook.import_confirm')}
      onConfirm={() => waiting && onTake(waiting.document)}
    >
      {warning && <Callout tone="warning" title={warning} />}
    </ConfirmDialog>
  );
}
