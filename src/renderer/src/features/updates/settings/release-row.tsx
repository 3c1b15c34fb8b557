/*
 * Draws one version as a row that unfolds its content. Open state can be steered from outside:
 * open and onOpenChange go straight through to the Collapsible. The changelog uses that to keep
 * one row open at a time, while the release history passes neither and leaves each row to itself.
 */
import { ChevronRight } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#page/components/ui/collapsible.tsx';

interface ReleaseRowProps extends Pick<ComponentProps<typeof Collapsible>, 'open' | 'onOpenChange'> {
  version: string;
  /**
   * Must be passed even when there is none, so a caller can't forget it; undefined leaves the date
   * out.
   */
  date: string | undefined;
  /** Beside the version. */
  badge?: ReactNode;
  /**
   * Shown only in the unfolded part, below the version.
   */
  children: ReactNode;
}

/** A version in a list, which unfolds what it has brought. */
export const ReleaseRow = ({ version, date, badge, children, ...props }: ReleaseRowProps) => (
  <Collapsible {...props}>
    <CollapsibleTrigger className="group flex min-h-10 w-full items-center gap-2 rounded-md px-4 text-start hover:bg-muted focus-visible:-outline-offset-2">
      <ChevronRight
        aria-hidden
        className="turns text-icon-muted transition-transform group-data-panel-open:rotate-90 rtl:group-data-panel-open:-rotate-90"
      />
      <bdi className="font-medium tabular-nums">v{version}</bdi>
      {badge}
      {date && <span className="ms-auto text-muted-foreground tabular-nums">{date}</span>}
    </CollapsibleTrigger>
    <CollapsibleContent>
      <div dir="auto" className="grid gap-3 ps-10 pe-4 pt-1 pb-4">
        {children}
      </div>
    </CollapsibleContent>
  </Collapsible>
);
