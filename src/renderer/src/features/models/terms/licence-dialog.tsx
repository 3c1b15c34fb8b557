import { useRef, type ComponentProps } from 'react';
import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { DialogClose, DialogContent } from '#page/components/ui/dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { TermsFailed } from './licence-terms.tsx';

/** Nothing shines through what people are to read. */
const LICENCE_DIALOG_SURFACE = 'bg-popover [--solid:100%]';

/** The window of a dialog about terms. The keyboard starts at the terms: on their tick it would scroll them away. */
export function LicenceDialogContent({ className, children, ...props }: ComponentProps<typeof DialogContent>) {
  const surface = useRef<HTMLDivElement>(null);
  return (
    <DialogContent
      ref={surface}
      showCloseButton={false}
      initialFocus={() => surface.current?.querySelector<HTMLElement>('[data-slot="licence-terms"]') ?? true}
      className={cn('flex flex-col gap-4 overflow-hidden p-0 pt-5', LICENCE_DIALOG_SURFACE, className)}
      {...props}
    >
      <LazyBoundary fallback={<NoTerms />}>{children}</LazyBoundary>
    </DialogContent>
  );
}

/** In place of terms that can't be shown, and so can't be accepted. The dialog's next opening tries again. */
function NoTerms() {
  const { t } = useTranslation();
  return (
    <div className="grid gap-4 px-6 pb-5">
      <TermsFailed />
      <DialogClose render={<Button variant="outline" className="justify-self-end" />}>{t('common.close')}</DialogClose>
    </div>
  );
}
