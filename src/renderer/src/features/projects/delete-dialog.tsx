/*
 * Asks for confirmation before the rows of a `Deletion` go, and drives it through that object
 * alone: it reads `open`, `rows`, `busy` and `failure`, and answers with `cancel` or `confirm`.
 * While `busy` is true, requests to close are ignored and both buttons are off, so the dialog
 * stays up until the outcome is known.
 */
import { useRef } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/ui/dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { clipTitle } from '#page/lib/format/titles.ts';
import type { Deletion } from './use-deletion.ts';

/** Asks before rows are deleted, and stays with those that could not be. */
export function DeleteDialog({ deletion, locked }: { deletion: Deletion; locked: boolean }) {
  const { t } = useTranslation();
  // Handed to `initialFocus`, so the keyboard starts on Cancel and a hasty Enter deletes nothing.
  const cancel = useRef<HTMLButtonElement>(null);
  const { rows, busy, failure } = deletion;
  // After a failure the same button calls `confirm` again under another label. While that runs,
  // the loading text replaces either label.
  const label = failure ? t('common.retry') : t('common.delete');
  // `locked` holds back the deletion but not Cancel, so the dialog can still be left while
  // something else has the lock.
  return (
    <Dialog open={deletion.open} onOpenChange={(open) => !open && !busy && deletion.cancel()}>
      <DialogContent showCloseButton={false} initialFocus={cancel}>
        <DialogHeader>
          <DialogTitle>{t('projects.delete_selected', { count: rows.length })}</DialogTitle>
          <DialogDescription>{t('projects.delete_warning')}</DialogDescription>
        </DialogHeader>
        <ul className="grid max-h-48 grid-cols-[minmax(0,1fr)] gap-0.5 overflow-y-auto">
          {rows.map(({ key, name }) => (
            <li key={key} dir="auto" className="truncate text-page-start">
              {clipTitle(name)}
            </li>
          ))}
        </ul>
        {failure && (
          <p
            role="alert"
            className="max-h-40 overflow-y-auto wrap-anywhere whitespace-pre-line text-destructive-foreground"
          >
            {failure}
          </p>
        )}
        <DialogFooter>
          <Button ref={cancel} variant="outline" disabled={busy} onClick={deletion.cancel}>
            {t('common.cancel')}
          </Button>
          <Button
            variant="destructive"
            disabled={busy || locked}
            aria-busy={busy}
            onClick={() => void deletion.confirm()}
          >
            {busy ? t('common.loading') : label}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
