/*
 * Assembles modal dialogs from Base UI's parts. `Dialog` passes on requests to open or close,
 * except for an outside press that comes too soon after opening. `DialogContent` puts the backdrop
 * and the popup in a portal, and header, footer, title and description go inside it. Whether a
 * dialog is open is up to the owner, through `open` and `onOpenChange`.
 */
import { Dialog as BaseDialog } from '@base-ui/react/dialog';
import { X } from 'lucide-react';
import { useEffect, useRef, type ComponentProps } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { Button } from './button.tsx';
import type { Styled } from './styled.ts';

const DOUBLE_CLICK_MS = 500;

export function Dialog({ open, onOpenChange, ...props }: BaseDialog.Root.Props) {
  // Time of the last opening, kept in a ref because nothing drawn depends on it. It is set only
  // for a dialog whose `open` is passed in.
  const opened = useRef(0);
  useEffect(() => {
    if (open) opened.current = performance.now();
  }, [open]);
  return (
    <BaseDialog.Root
      open={open}
      onOpenChange={(next, details) => {
        // The second half of a double click was meant for what opened the dialog, not for what lies beside it.
        const { reason, event } = details;
        // Both times count in milliseconds from the same origin, the page's start. Opened at 1000,
        // a press outside at 1300 is dropped and one at 1600 closes. Escape and the close buttons
        // have other reasons and pass at once.
        if (reason === 'outside-press' && event.timeStamp - opened.current < DOUBLE_CLICK_MS) details.cancel();
        else onOpenChange?.(next, details);
      }}
      {...props}
    />
  );
}

export function DialogClose(props: BaseDialog.Close.Props) {
  return <BaseDialog.Close data-slot="dialog-close" {...props} />;
}

/**
 * Has the same `z-50` as the popup, so it must come before it in the portal to lie underneath.
 */
function DialogOverlay() {
  return (
    <BaseDialog.Backdrop
      data-slot="dialog-overlay"
      className={cn(
        'fixed inset-0 z-50 bg-black/80 ease-out data-ending-style:opacity-0 data-starting-style:opacity-0',
        // Blurring a whole window is slow work without a graphics card: the dialog doesn't wait for it.
        'backdrop-blur-[2px] in-data-[glass=false]:backdrop-blur-none data-starting-style:backdrop-blur-none',
        '[transition:opacity_100ms,backdrop-filter_0s_100ms]',
      )}
    />
  );
}

/**
 * The close button follows the children in the DOM although it is drawn at the top, so Tab reaches
 * it after them. A dialog that turns it off needs another visible way out, such as a `DialogClose`
 * in its footer.
 */
export function DialogContent({
  className,
  children,
  showCloseButton = true,
  ...props
}: Styled<BaseDialog.Popup.Props> & { showCloseButton?: boolean }) {
  const { t } = useTranslation();
  return (
    <BaseDialog.Portal data-slot="dialog-portal">
      <DialogOverlay />
      <BaseDialog.Popup
        data-slot="dialog-content"
        className={cn(
          'glass fixed inset-0 z-50 m-auto grid h-fit max-h-[calc(100%-2rem)] w-[calc(100%-2rem)] grid-cols-[minmax(0,1fr)] gap-5 overflow-y-auto rounded-lg p-5 text-sm text-popover-foreground outline-none [--blur:none] [--solid:97%] sm:max-w-sm',
          'transition-[opacity,scale] ease-out data-ending-style:scale-95 data-ending-style:opacity-0 data-starting-style:scale-95 data-starting-style:opacity-0',
          className,
        )}
        {...props}
      >
        {children}
        {showCloseButton && (
          <BaseDialog.Close
            data-slot="dialog-close"
            render={<Button variant="ghost" size="icon-sm" className="absolute end-2 top-2 text-muted-foreground" />}
          >
            <X />
            <span className="sr-only">{t('common.close')}</span>
          </BaseDialog.Close>
        )}
      </BaseDialog.Popup>
    </BaseDialog.Portal>
  );
}

export function DialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="dialog-header" className={cn('grid gap-1', className)} {...props} />;
}

/**
 * In a narrow window the order is reversed: with cancel before confirm, confirm stands on top.
 * From `sm` on they stand in a row in their written order, with confirm last.
 */
export function DialogFooter({
  className,
  children,
  showCloseButton = false,
  ...props
}: ComponentProps<'div'> & { showCloseButton?: boolean }) {
  const { t } = useTranslation();
  return (
    <div
      data-slot="dialog-footer"
      className={cn('flex flex-col-reverse gap-2 sm:flex-row sm:justify-end', className)}
      {...props}
    >
      {children}
      {showCloseButton && (
        <BaseDialog.Close data-slot="dialog-close" render={<Button variant="outline" />}>
          {t('common.close')}
        </BaseDialog.Close>
      )}
    </div>
  );
}

/**
 * Base UI names the popup after this title for assistive technology, and takes its description
 * from `DialogDescription`, so both belong inside `DialogContent`.
 */
export function DialogTitle({ className, ...props }: Styled<BaseDialog.Title.Props>) {
  return <BaseDialog.Title data-slot="dialog-title" className={cn('text-base font-medium', className)} {...props} />;
}

export function DialogDescription({ className, ...props }: Styled<BaseDialog.Description.Props>) {
  return (
    <BaseDialog.Description
      data-slot="dialog-description"
      className={cn(
        'text-muted-foreground [&_a]:underline [&_a]:underline-offset-3 [&_a]:hover:text-foreground',
        className,
      )}
      {...props}
    />
  );
}
