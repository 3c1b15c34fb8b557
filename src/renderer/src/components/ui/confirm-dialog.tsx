import { CircleAlert } from 'lucide-react';
import { useEffect, useRef, useState, type MouseEvent, type ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { Button } from './button.tsx';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from './dialog.tsx';
import { Spinner } from './spinner.tsx';

type Question = {
  title: string;
  description: string;
  confirmLabel?: string;
  cancelLabel?: string;
  destructive?: boolean;
  /** May return a promise: the dialog stays open until it ends, and for good when it fails. */
  onConfirm: () => unknown;
  onCancel?: () => void;
  /** Another way to go on, such as one that saves first. */
  alternative?: { label: string; onChoose: () => unknown } | undefined;
  /** What else there is to decide. */
  children?: ReactNode;
};

type ConfirmDialogProps = Question & {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** It comes by itself, perhaps while somebody types: no button has the focus, or the next space would answer. */
  isUnexpected?: boolean;
};

/** The one question before something that cannot be taken back or that interrupts work. */
export function ConfirmDialog({ open, onOpenChange, isUnexpected = false, ...question }: ConfirmDialogProps) {
  const box = useRef<HTMLDivElement>(null);
  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent ref={box} showCloseButton={false} {...(isUnexpected && { initialFocus: box })}>
        <Question {...question} close={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}

/** Lives as long as the dialog shows, so that each question starts afresh. */
function Question({
  title,
  description,
  confirmLabel,
  cancelLabel,
  destructive = true,
  onConfirm,
  onCancel,
  alternative,
  children,
  close,
}: Question & { close: () => void }) {
  const { t } = useTranslation();
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string>();
  const running = useRef(false);
  const shown = useRef(false);
  useEffect(() => {
    shown.current = true;
    return () => void (shown.current = false);
  }, []);

  async function goOn({ detail }: MouseEvent, work: () => unknown) {
    // The second half of a double click was meant for what opened the dialog.
    if (running.current || detail > 1) return;
    running.current = true;
    setBusy(true);
    setFailure(undefined);
    try {
      await work();
      // Once gone, the dialog may already be asking about something else.
      if (shown.current) close();
    } catch (error) {
      if (!isAbortError(error)) setFailure(describeError(error));
    } finally {
      running.current = false;
      setBusy(false);
    }
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>{description}</DialogDescription>
      </DialogHeader>
      {children}
      {failure && (
        <p role="alert" className="flex items-start gap-1.5 text-destructive-foreground">
          <CircleAlert className="mt-0.5" />
          <span className="min-w-0 wrap-anywhere">{failure}</span>
        </p>
      )}
      <DialogFooter>
        <DialogClose render={<Button variant="outline" />} onClick={() => onCancel?.()}>
          {cancelLabel ?? t('common.cancel')}
        </DialogClose>
        {alternative && (
          <Button variant="outline" aria-disabled={busy} onClick={(event) => void goOn(event, alternative.onChoose)}>
            {alternative.label}
          </Button>
        )}
        <Button
          variant={destructive ? 'destructive' : 'default'}
          aria-busy={busy}
          className="relative"
          onClick={(event) => void goOn(event, onConfirm)}
        >
          {/* Work that ends at once shows no sign of itself. */}
          <span className={busy ? 'opacity-0 transition-opacity delay-300' : undefined}>
            {confirmLabel ?? t('common.confirm')}
          </span>
          {busy && <Spinner className="absolute transition-opacity delay-300 starting:opacity-0" />}
        </Button>
      </DialogFooter>
    </>
  );
}
