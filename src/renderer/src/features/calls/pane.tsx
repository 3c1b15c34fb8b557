import type { ReactNode, Ref } from 'react';
import { PaneHeading } from '#page/components/workspace/pane-heading.tsx';
import { cn } from '#page/lib/cn.ts';

interface PaneProps {
  title: string;
  icon: ReactNode;
  actions?: ReactNode;
  /** The id of the tab that heads it in the place of a heading. */
  tab?: string | undefined;
  shown: boolean;
  /** Of the whole part, which can be given the focus. */
  ref?: Ref<HTMLElement>;
  className?: string;
  children: ReactNode;
}

/** One part of the page. Hidden it keeps what was typed in it. */
export function Pane({ title, icon, actions, tab, shown, ref, className, children }: PaneProps) {
  const name = tab ? { role: 'tabpanel', 'aria-labelledby': tab } : { 'aria-label': title };
  return (
    <section
      ref={ref}
      {...name}
      hidden={!shown}
      tabIndex={-1}
      className={cn('flex page-part min-w-0 flex-col outline-none', className)}
    >
      {!tab && <PaneHeading title={title} icon={icon} actions={actions} />}
      {children}
    </section>
  );
}
