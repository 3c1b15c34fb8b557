import type { ReactNode, Ref } from 'react';
import { cn } from '#page/lib/cn.ts';

const WIDTHS = {
  /** One column of words. */
  text: '',
  /** Words with a list of chapters beside them. */
  book: '[--column:60rem]',
  /** One and a half columns: overviews and tables. */
  wide: '[--column:66rem]',
};

interface PageColumnProps {
  width?: keyof typeof WIDTHS;
  /** One of its rows scrolls by itself and gives way, so that the others stay in sight. */
  fills?: boolean;
  /** Of the box that scrolls. */
  ref?: Ref<HTMLDivElement>;
  children: ReactNode;
}

/**
 * The scrolling part of a page of words. The column is measured from the page, not from what a scroll bar leaves of it,
 * so that it stays in line with the page's foot.
 */
export function PageColumn({ width = 'text', fills = false, ref, children }: PageColumnProps) {
  return (
    <div className={cn('@container page-part flex-1', WIDTHS[width])}>
      <div ref={ref} className="relative page-scroll h-full overflow-x-hidden">
        <div
          className={cn(
            'gives-way ms-[max(var(--margin),(100cqw-var(--column))/2)] w-[min(var(--column),100cqw-2*var(--margin))]',
            fills && 'page-part flex h-full flex-col',
          )}
        >
          {children}
        </div>
      </div>
    </div>
  );
}
