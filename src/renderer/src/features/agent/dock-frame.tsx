import type { ReactNode } from 'react';
import { ResizeHandle } from '#page/components/workspace/resize-handle.tsx';
import { cn } from '#page/lib/cn.ts';
import { useDockSpace } from '#page/lib/layout/use-page-foot.ts';
import { usePaneResize } from '#page/lib/layout/use-pane-resize.ts';

interface DockFrameProps {
  label: string;
  /** Its height is the person's; else it is a part of the window's, and in a low one that of what it holds. */
  resizable?: boolean;
  className?: string;
  children: ReactNode;
}

/** A panel along the page's foot, which makes room for it. */
export function DockFrame({ label, resizable = false, className, children }: DockFrameProps) {
  const { host, size, separatorProps } = usePaneResize({
    storageKey: 'ondrelle.agent-workspace-height',
    side: 'foot',
    minimum: 256,
    initial: 420,
    share: 0.4,
    maximum: 720,
    // The page keeps its title, its foot with the main button, and something between them.
    reserve: 352,
    enabled: resizable,
  });
  useDockSpace(host);
  return (
    <section
      ref={host}
      aria-label={label}
      data-slot="agent-dock"
      className={cn(
        'relative z-10 flex shrink-0 flex-col border-t bg-background shadow-[0_-8px_24px_-12px_var(--shade)]',
        // The page keeps as much as above.
        !resizable && 'not-low:h-[clamp(12rem,24vh,17rem)] not-low:max-h-[calc(100%-22rem)]',
        className,
      )}
      style={resizable ? { height: size } : undefined}
    >
      {resizable && <ResizeHandle label={label} edge="top" {...separatorProps} />}
      {children}
    </section>
  );
}

/** Stands in the column of the pages, whatever scroll bars there are. */
export const DockColumn = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={cn('mx-auto w-[min(var(--column),100%-2*var(--margin))] shrink-0', className)}>{children}</div>
);
