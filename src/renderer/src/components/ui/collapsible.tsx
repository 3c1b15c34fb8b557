/*
 * Gives Base UI's collapsible parts their slot names and lets the panel slide open and shut.
 */
import { Collapsible as BaseCollapsible } from '@base-ui/react/collapsible';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';

export function Collapsible(props: BaseCollapsible.Root.Props) {
  return <BaseCollapsible.Root data-slot="collapsible" {...props} />;
}

export function CollapsibleTrigger(props: BaseCollapsible.Trigger.Props) {
  return <BaseCollapsible.Trigger data-slot="collapsible-trigger" {...props} />;
}

/**
 * Base UI supplies the measured height in `--collapsible-panel-height`; the transition needs such
 * a definite length to run between it and the 0 of the starting and ending styles.
 */
export function CollapsibleContent({ className, ...props }: Styled<BaseCollapsible.Panel.Props>) {
  return (
    <BaseCollapsible.Panel
      data-slot="collapsible-content"
      className={cn(
        'h-(--collapsible-panel-height) overflow-hidden transition-[height] duration-200 ease-out data-ending-style:h-0 data-starting-style:h-0',
        className,
      )}
      {...props}
    />
  );
}
