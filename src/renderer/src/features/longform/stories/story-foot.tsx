import type { ReactNode } from 'react';
import { usePageFoot } from '#page/lib/layout/use-page-foot.ts';

/** What became of a story stays in sight below its lines, however many there are. */
export function StoryFoot({ children }: { children: ReactNode }) {
  const box = usePageFoot();
  return (
    <div ref={box} className="page-scroll max-h-3/5 shrink-0">
      <div className="mx-auto w-[min(var(--column),100%-2*var(--margin))]">{children}</div>
    </div>
  );
}
