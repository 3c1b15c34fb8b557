/*
 * Dresses Base UI's menu parts in the application's look and leaves open state, keyboard handling
 * and choice to the library. A `Menu` holds a trigger and a `MenuContent`, which carries the items
 * in a portal. The items share one set of classes and react to the data attributes that the
 * library puts on them, so highlighting needs no state here.
 */
import { Menu as BaseMenu } from '@base-ui/react/menu';
import { Check } from 'lucide-react';
import { cn } from '#page/lib/cn.ts';
import { floatIn } from './float.ts';
import type { Styled } from './styled.ts';

export const Menu = BaseMenu.Root;
export const MenuRadioGroup = BaseMenu.RadioGroup;
export const MenuGroup = BaseMenu.Group;

export function MenuTrigger(props: BaseMenu.Trigger.Props) {
  return <BaseMenu.Trigger data-slot="menu-trigger" {...props} />;
}

/**
 * The props that `MenuContent` hands to the positioner; what else it gets goes to the popup
 * inside.
 */
type Placement = Pick<BaseMenu.Positioner.Props, 'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor'>;

/**
 * In CSS a minimum width beats a maximum, so a trigger wider than 20rem still gets a menu as wide
 * as itself. A menu too tall for the available height scrolls.
 */
export function MenuContent({
  className,
  side = 'bottom',
  sideOffset = 6,
  align = 'start',
  alignOffset = 0,
  anchor,
  ...props
}: Styled<BaseMenu.Popup.Props> & Placement) {
  return (
    <BaseMenu.Portal>
      <BaseMenu.Positioner
        className="z-50 outline-none"
        side={side}
        sideOffset={sideOffset}
        align={align}
        alignOffset={alignOffset}
        anchor={anchor}
      >
        <BaseMenu.Popup
          data-slot="menu-content"
          className={cn(
            'glass max-h-(--available-height) max-w-80 min-w-[max(8rem,var(--anchor-width))] overflow-y-auto rounded-lg p-1 text-sm text-popover-foreground outline-none',
            floatIn,
            className,
          )}
          {...props}
        />
      </BaseMenu.Positioner>
    </BaseMenu.Portal>
  );
}

const item = [
  'flex min-h-8 cursor-default items-center gap-2 rounded-md px-2 py-1 outline-none select-none',
  'data-highlighted:bg-accent data-highlighted:text-accent-foreground data-disabled:pointer-events-none data-disabled:opacity-50',
  "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-4 [&>svg]:text-icon-muted",
];
/**
 * The icon takes the colour of the words here, not the muted one of other items.
 */
const destructiveItem =
  'text-destructive-foreground data-highlighted:bg-[color-mix(in_oklab,var(--destructive)_var(--danger),transparent)] data-highlighted:text-destructive-foreground [&>svg]:text-current';

/**
 * `data-variant` also reaches a `Kbd` inside the item: under `default` that one is drawn as an
 * outline.
 */
export function MenuItem({
  className,
  variant = 'default',
  ...props
}: Styled<BaseMenu.Item.Props> & { variant?: 'default' | 'destructive' }) {
  return (
    <BaseMenu.Item
      data-slot="menu-item"
      data-variant={variant}
      className={cn(item, variant === 'destructive' && destructiveItem, className)}
      {...props}
    />
  );
}

/**
 * The automatic start margin pushes the tick to the far end of the row, in either direction of
 * writing.
 */
const indicator = 'ms-auto ps-2';

/**
 * The library mounts the indicator only while the item is checked, so an unchecked row keeps no
 * room for the tick.
 */
export function MenuRadioItem({ className, children, ...props }: Styled<BaseMenu.RadioItem.Props>) {
  return (
    <BaseMenu.RadioItem data-slot="menu-radio-item" className={cn(item, className)} {...props}>
      {children}
      <BaseMenu.RadioItemIndicator className={indicator}>
        <Check />
      </BaseMenu.RadioItemIndicator>
    </BaseMenu.RadioItem>
  );
}

export function MenuCheckboxItem({ className, children, ...props }: Styled<BaseMenu.CheckboxItem.Props>) {
  return (
    <BaseMenu.CheckboxItem data-slot="menu-checkbox-item" className={cn(item, className)} {...props}>
      {children}
      <BaseMenu.CheckboxItemIndicator className={indicator}>
        <Check />
      </BaseMenu.CheckboxItemIndicator>
    </BaseMenu.CheckboxItem>
  );
}

/**
 * Belongs inside a `MenuGroup`, which takes its accessible name from it.
 */
export function MenuLabel({ className, ...props }: Styled<BaseMenu.GroupLabel.Props>) {
  return (
    <BaseMenu.GroupLabel
      data-slot="menu-label"
      className={cn('px-2 pt-2 pb-1 text-xs text-muted-foreground', className)}
      {...props}
    />
  );
}

/**
 * The negative side margin cancels the popup's padding, so the line runs from edge to edge.
 */
export function MenuSeparator({ className, ...props }: Styled<BaseMenu.Separator.Props>) {
  return (
    <BaseMenu.Separator data-slot="menu-separator" className={cn('-mx-1 my-1 h-px bg-border', className)} {...props} />
  );
}
