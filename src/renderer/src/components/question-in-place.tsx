import { useEffect, useId, useRef, type KeyboardEvent, type ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { Button } from './ui/button.tsx';

interface QuestionInPlaceProps {
  question: string;
  /** What the button does. */
  confirmLabel: string;
  destructive?: boolean;
  busy?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
  className?: string;
  /** A button for another way to go on. */
  children?: ReactNode;
}

/** Asks before something is lost, in the place of the button that would do it. */
export function QuestionInPlace({
  question,
  confirmLabel,
  destructive = true,
  busy = false,
  onConfirm,
  onCancel,
  className,
  children,
}: QuestionInPlaceProps) {
  const { t } = useTranslation();
  const id = useId();
  const cancel = useRef<HTMLButtonElement>(null);
  // The button that asked may be gone; if it isn't, it has the focus again afterwards.
  useEffect(() => {
    const opener = document.activeElement;
    cancel.current?.focus();
    return () => {
      if (opener instanceof HTMLElement && opener !== document.body) opener.focus({ preventScroll: true });
    };
  }, []);
  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Escape' || busy) return;
    // What the question stands in stays open.
    event.preventDefault();
    onCancel();
  }
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- for the buttons in it
    <div
      role="group"
      aria-labelledby={id}
      onKeyDown={onKeyDown}
      // Its buttons may come under the pointer: a double click on the one that asked is no answer.
      onClickCapture={(event) => event.detail > 1 && event.stopPropagation()}
      className={cn('flex flex-wrap items-center justify-end gap-2', className)}
    >
      <p id={id} className="min-w-48 flex-1">
        {question}
      </p>
      <div className="flex flex-wrap justify-end gap-2">
        <Button variant="outline" ref={cancel} disabled={busy} onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        {children}
        <Button variant={destructive ? 'destructive' : 'default'} disabled={busy} aria-busy={busy} onClick={onConfirm}>
          {confirmLabel}
        </Button>
      </div>
    </div>
  );
}
