/*
 * Wraps Base UI's popover with the application's look and closes it when the page changes.
 * `Popover` holds the state, the trigger opens it, and `PopoverContent` draws the panel in a
 * portal, outside any container that would clip it.
 */
import { Popover as BasePopover } from '@base-ui/react/popover';
import { useRef } from 'react';
import { cn } from '#page/lib/cn.ts';
import { usePageChange } from '#page/lib/pages/use-page-change.ts';
import { floatIn } from './float.ts';
import type { Styled } from './styled.ts';

export function Popover(props: BasePopover.Root.Props) {
  // A handle to the library's own closing, so an open popover can be shut from here without this
  // component keeping the open state itself.
  const actions = useRef<BasePopover.Root.Actions>(null);
  // It would cover the page to which something in it has led.
  usePageChange(() => actions.current?.close());
  return <BasePopover.Root actionsRef={actions} {...props} />;
}

export function PopoverTrigger(props: BasePopover.Trigger.Props) {
  return <BasePopover.Trigger data-slot="popover-trigger" {...props} />;
}

/** Names the panel for assistive technology. */
export function PopoverTitle({ className, ...props }: Styled<BasePopover.Title.Props>) {
  return <BasePopover.Title data-slot="popover-title" className={cn('font-medium', className)} {...props} />;
}

/**
 * These go to the positioner, which decides where the panel stands; the other props go to the
 * panel itself.
 */
type Placement = Pick<
  BasePopover.Positioner.Props,
  'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor' | 'collisionPadding'
>;

/**
 * The single column may shrink to nothing, so a long unbroken word cannot widen the panel.
 * `collisionPadding` has no default here, which leaves the library's own in force.
 */
export function PopoverContent({
  className,
  side = 'bottom',
  sideOffset = 6,
  align = 'start',
  alignOffset = 0,
  anchor,
  collisionPadding,
  ...props
}: Styled<BasePopover.Popup.Props> & Placement) {
  return (
    <BasePopover.Portal>
      <BasePopover.Positioner
        className="z-50"
        side={side}
        sideOffset={sideOffset}
        align={align}
        alignOffset={alignOffset}
        anchor={anchor}
        collisionPadding={collisionPadding}
      >
        <BasePopover.Popup
          data-slot="popover-content"
          className={cn(
            'glass grid max-h-(--available-height) max-w-[calc(100vw-2rem)] grid-cols-[minmax(0,1fr)] gap-4 overflow-y-auto rounded-lg p-4 text-sm text-popover-foreground outline-none',
            floatIn,
            className,
          )}
          {...props}
        />
      </BasePopover.Positioner>
    </BasePopover.Portal>
  );
}
