import type { ReactNode } from 'react';

/**
 * The scrolling part of a page of words. The column is measured from the page, not from what a scroll bar leaves of it,
 * so that it stays in line with the page's foot.
 */
export function PageColumn({ children }: { children: ReactNode }) {
  return (
    <div className="@container min-h-0 flex-1">
      <div className="h-full overflow-y-auto">
        <div className="ms-[max(1.5rem,(100cqw-44rem)/2)] w-[min(44rem,100cqw-3rem)]">{children}</div>
      </div>
    </div>
  );
}
