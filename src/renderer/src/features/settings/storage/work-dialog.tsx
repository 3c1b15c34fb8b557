/*
 * A confirmation dialog around a form, for work that takes a while. It keeps no state: the caller
 * opens it, sets busy while the work runs and closes it afterwards. While busy is set, closing,
 * cancelling and submitting are all blocked, and the note about stopped work gives way to a
 * spinner.
 */
import type { ReactNode } from 'react';
import { StoppedWork } from '#page/components/stopped-work.tsx';
import { Button } from '#page/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/ui/dialog.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';

interface WorkDialogProps {
  open: boolean;
  /** The work runs, and the dialog stays until it has ended. */
  busy: boolean;
  /**
   * Called for Cancel and for any other way of closing, but not while busy.
   */
  onClose: () => void;
  title: string;
  description: string;
  confirmLabel: string;
  destructive?: boolean;
  /**
   * Blocks confirming only; the dialog can still be closed.
   */
  disabled?: boolean;
  /** The dubbing queue goes on afterwards. */
  keepsQueue?: boolean;
  /**
   * Does not close the dialog: that is left to the caller.
   */
  onConfirm: () => void;
  children: ReactNode;
}

/** Says exactly what is about to happen to someone's data, and stands there while it happens. */
export function WorkDialog({
  open,
  busy,
  onClose,
  title,
  description,
  confirmLabel,
  destructive = false,
  disabled = false,
  keepsQueue = false,
  onConfirm,
  children,
}: WorkDialogProps) {
  const { t } = useTranslation();
  return (
    <Dialog open={open} onOpenChange={(next) => !next && !busy && onClose()}>
      <DialogContent showCloseButton={!busy} className="sm:max-w-md">
        <form
          className="grid grid-cols-[minmax(0,1fr)] gap-5"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            // Checked here as well as on the button, so that no submit event gets past either
            // flag.
            if (!busy && !disabled) onConfirm();
          }}
        >
          <DialogHeader>
            <DialogTitle>{title}</DialogTitle>
            <DialogDescription>{description}</DialogDescription>
          </DialogHeader>
          {children}
          {!busy && <StoppedWork keepsQueue={keepsQueue} />}
          <DialogFooter>
            <Button variant="outline" disabled={busy} onClick={onClose}>
              {t('common.cancel')}
            </Button>
            <Button type="submit" variant={destructive ? 'destructive' : 'default'} disabled={busy || disabled}>
              {busy && <Spinner />}
              {confirmLabel}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
