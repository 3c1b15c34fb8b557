import type { ComponentProps, ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';
import { usePageFoot } from '#page/lib/layout/use-page-foot.ts';

interface SynthesisDockProps extends ComponentProps<'div'> {
  /** The last result, above what makes the next one. */
  output?: ReactNode;
}

/** The foot of a page that makes sound. Notices stand above it. */
export function SynthesisDock({ output, children, className, ...props }: SynthesisDockProps) {
  const box = usePageFoot();
  return (
    <div
      ref={box}
      data-slot="synthesis-dock"
      className={cn('page-part flex max-h-3/5 shrink-0 flex-col px-2 pb-4', className)}
      {...props}
    >
      <div className="mx-auto page-scroll flex w-full max-w-184 flex-col rounded-lg border bg-card *:px-4 *:py-3 [&>:not(:empty)~*]:border-t">
        {/* In a low window this part scrolls, so that the buttons below stay in sight. */}
        <div className="min-h-14 overflow-y-auto empty:hidden low:overflow-visible">{output}</div>
        {children}
      </div>
    </div>
  );
}
