import type { ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';
import { useScrollingFoot } from '#page/lib/layout/use-page-foot.ts';

interface ToolFrameProps {
  title: string;
  description?: ReactNode;
  children: ReactNode;
}

/** One tool in the page's column: what it does, then who, the words and the sound. */
export const ToolFrame = ({ title, description, children }: ToolFrameProps) => (
  <section aria-label={title} className="grid grid-cols-[minmax(0,1fr)] gap-8 pt-8 pb-12">
    <header className="grid gap-1">
      <h2 className="text-xl font-semibold">{title}</h2>
      {description && <p className="text-muted-foreground">{description}</p>}
    </header>
    {children}
  </section>
);

/** The end of a tool: its one filled button, below a hairline unless there is one already. */
export function ToolFoot({ bare = false, children }: { bare?: boolean; children: ReactNode }) {
  const box = useScrollingFoot();
  return (
    <div ref={box} className={cn('flex flex-wrap items-center justify-end gap-2', bare ? '-mt-4' : 'border-t pt-4')}>
      {children}
    </div>
  );
}
