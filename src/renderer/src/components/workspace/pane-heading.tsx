import type { ReactNode, Ref } from 'react';
import { cn } from '#page/lib/cn.ts';

interface PaneHeadingProps {
  title: string;
  icon?: ReactNode;
  /** Tools for what stands below. */
  actions?: ReactNode;
  /** It stands in the window's title bar and leaves the corner free. */
  titleBar?: boolean;
  /** Of the heading itself, so that it can be given the focus. */
  ref?: Ref<HTMLHeadingElement>;
  className?: string;
}

/** Heads one of several columns below a page's title bar, as high as that. */
export function PaneHeading({ title, icon, actions, titleBar = false, ref, className }: PaneHeadingProps) {
  return (
    <div
      className={cn(
        'flex h-(--bar) shrink-0 items-center gap-2 border-b ps-4 [&>svg]:text-icon-muted',
        titleBar ? 'title-bar clear-corner' : 'pe-2',
        className,
      )}
    >
      {icon}
      <h2 ref={ref} tabIndex={-1} className="min-w-0 flex-1 truncate rounded-sm font-medium" title={title}>
        {title}
      </h2>
      {actions}
    </div>
  );
}
