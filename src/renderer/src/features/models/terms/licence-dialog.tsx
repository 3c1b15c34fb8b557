import { useRef, type ComponentProps } from 'react';
import { DialogContent } from '#page/components/ui/dialog.tsx';
import { cn } from '#page/lib/cn.ts';

/** Nothing shines through what people are to read. */
const LICENCE_DIALOG_SURFACE = 'bg-popover [--solid:100%]';

/** The window of a dialog about terms. The keyboard starts at the terms: on their tick it would scroll them away. */
export function LicenceDialogContent({ className, ...props }: ComponentProps<typeof DialogContent>) {
  const surface = useRef<HTMLDivElement>(null);
  return (
    <DialogContent
      ref={surface}
      showCloseButton={false}
      initialFocus={() => surface.current?.querySelector<HTMLElement>('[data-slot="licence-terms"]') ?? true}
      className={cn('flex flex-col gap-4 overflow-hidden p-0 pt-5', LICENCE_DIALOG_SURFACE, className)}
      {...props}
    />
  );
}
