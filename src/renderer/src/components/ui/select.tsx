/*
 * Dresses the parts of Base UI's select in the app's classes. `Select` holds the state, a
 * `SelectTrigger` around a `SelectValue` opens the list, and `SelectContent` brings the portal,
 * the positioner, the popup and both scroll arrows, so a caller supplies just the rows. The
 * wrappers set `data-slot` before they spread the props, so a caller can replace it, while a
 * `className` that is taken out of the props joins the wrapper's classes instead of replacing
 * them.
 */
import { Select as BaseSelect } from '@base-ui/react/select';
import { Check, ChevronDown, ChevronUp } from 'lucide-react';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';

/**
 * Passed on as it is: the root puts no element around its parts, so there is nothing to dress or
 * to mark with a slot.
 */
export const Select = BaseSelect.Root;

/**
 * Has no classes of its own, so `className` needs no merging and keeps the toolkit's type, unlike
 * in the parts that use `Styled`.
 */
export function SelectGroup(props: BaseSelect.Group.Props) {
  return <BaseSelect.Group data-slot="select-group" {...props} />;
}

/**
 * Takes the room that the chevron leaves in the trigger's row. A longer value is cut off with an
 * ellipsis on one line.
 */
export function SelectValue({ className, ...props }: Styled<BaseSelect.Value.Props>) {
  return (
    <BaseSelect.Value
      data-slot="select-value"
      className={cn('min-w-0 flex-1 truncate text-start', className)}
      {...props}
    />
  );
}

/**
 * `size` works through `data-size` alone: with `sm` the `data-[size=sm]` classes bring the height
 * from 2rem down to 1.5rem. The chevron is added after `children`, so callers pass only the value.
 */
export function SelectTrigger({
  className,
  size = 'default',
  children,
  ...props
}: Styled<BaseSelect.Trigger.Props> & { size?: 'default' | 'sm' }) {
  return (
    <BaseSelect.Trigger
      data-slot="select-trigger"
      data-size={size}
      className={cn(
        'flex h-8 w-fit max-w-full cursor-default items-center justify-between gap-1.5 rounded-md border border-(--field-edge) bg-(--field-ground) ps-2.5 pe-2 text-sm whitespace-nowrap transition-colors select-none',
        'hover:bg-muted data-placeholder:text-placeholder data-popup-open:bg-muted',
        'disabled:cursor-not-allowed disabled:opacity-50 disabled:hover:bg-(--field-ground) data-disabled:cursor-not-allowed data-disabled:opacity-50 data-disabled:hover:bg-(--field-ground)',
        'aria-invalid:border-destructive aria-invalid:outline-destructive',
        'data-[size=sm]:h-6 data-[size=sm]:rounded-sm data-[size=sm]:ps-2 data-[size=sm]:pe-1.5 data-[size=sm]:text-xs',
        "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-4",
        className,
      )}
      {...props}
    >
      {children}
      <BaseSelect.Icon render={<ChevronDown className="size-4 text-icon-muted" />} />
    </BaseSelect.Trigger>
  );
}

/**
 * These go to the positioner and all other props of `SelectContent` to the popup, so they have to
 * be told apart by name.
 */
type Placement = Pick<
  BaseSelect.Positioner.Props,
  'side' | 'sideOffset' | 'align' | 'alignOffset' | 'alignItemWithTrigger'
>;

/**
 * With `alignItemWithTrigger` the chosen row lies over the trigger where the toolkit finds room
 * for that, and `side` and `sideOffset` count when it falls back to ordinary placement. In the
 * first case the side is reported as `none`, which turns the transition off.
 */
export function SelectContent({
  className,
  children,
  side = 'bottom',
  sideOffset = 4,
  align = 'center',
  alignOffset = 0,
  alignItemWithTrigger = true,
  ...props
}: Styled<BaseSelect.Popup.Props> & Placement) {
  // The popup's width follows the trigger within limits. At 16px to the rem, a trigger of 100px
  // allows 128px to 320px, depending on the rows; one of 400px raises both limits to 400px, so the
  // popup is just as wide.
  return (
    <BaseSelect.Portal>
      <BaseSelect.Positioner
        className="z-50 outline-none select-none"
        side={side}
        sideOffset={sideOffset}
        align={align}
        alignOffset={alignOffset}
        alignItemWithTrigger={alignItemWithTrigger}
      >
        <BaseSelect.Popup
          data-slot="select-content"
          data-align-trigger={alignItemWithTrigger}
          className={cn(
            'glass relative max-h-(--available-height) w-max max-w-[max(var(--anchor-width),20rem)] min-w-[max(var(--anchor-width),8rem)] origin-(--transform-origin) overflow-x-hidden overflow-y-auto rounded-lg text-sm text-popover-foreground outline-none',
            'transition-[opacity,scale,translate] ease-out data-ending-style:scale-95 data-ending-style:opacity-0 data-starting-style:scale-95 data-starting-style:opacity-0',
            'data-[side=bottom]:data-starting-style:-translate-y-2 data-[side=top]:data-starting-style:translate-y-2 data-[side=none]:transition-none',
            className,
          )}
          {...props}
        >
          <SelectScrollUpButton />
          <BaseSelect.List className="p-1">{children}</BaseSelect.List>
          <SelectScrollDownButton />
        </BaseSelect.Popup>
      </BaseSelect.Positioner>
    </BaseSelect.Portal>
  );
}

export function SelectLabel({ className, ...props }: Styled<BaseSelect.GroupLabel.Props>) {
  return (
    <BaseSelect.GroupLabel
      data-slot="select-label"
      className={cn('px-2 pt-2 pb-1 text-xs text-muted-foreground', className)}
      {...props}
    />
  );
}

/**
 * The tick is placed absolutely, so the row keeps room for it whether or not it shows: `pe-8` is
 * 2rem, of which the tick takes 1rem and its distance from the edge 0.5rem. Text therefore doesn't
 * shift when the choice changes.
 */
export function SelectItem({ className, children, ...props }: Styled<BaseSelect.Item.Props>) {
  return (
    <BaseSelect.Item
      data-slot="select-item"
      className={cn(
        'relative flex min-h-8 w-full cursor-default items-center gap-2 rounded-md ps-2 pe-8 outline-none select-none',
        'data-highlighted:bg-accent data-highlighted:text-accent-foreground data-disabled:pointer-events-none data-disabled:opacity-50',
        "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-4",
        className,
      )}
      {...props}
    >
      <BaseSelect.ItemText className="min-w-0 flex-1 py-1.5 wrap-break-word [&>svg]:me-2 [&>svg]:inline-block [&>svg]:align-text-bottom">
        {children}
      </BaseSelect.ItemText>
      <BaseSelect.ItemIndicator className="absolute end-2 flex size-4 items-center justify-center">
        <Check />
      </BaseSelect.ItemIndicator>
    </BaseSelect.Item>
  );
}

/** A row for each choice of which only the name shows. */
export const SelectItems = ({ items }: { items: readonly { value: string; label: string }[] }) =>
  items.map(({ value, label }) => (
    <SelectItem key={value} value={value}>
      {label}
    </SelectItem>
  ));

/**
 * The negative side margin cancels the list's `p-1`, so the line reaches the popup's edges.
 */
export function SelectSeparator({ className, ...props }: Styled<BaseSelect.Separator.Props>) {
  return (
    <BaseSelect.Separator
      data-slot="select-separator"
      className={cn('pointer-events-none -mx-1 my-1 h-px bg-border', className)}
      {...props}
    />
  );
}

/**
 * Shared by both arrows, each of which adds the edge it belongs to. `z-10` keeps them above the
 * rows that scroll past.
 */
const scrollArrow = 'z-10 flex h-6 w-full cursor-default items-center justify-center bg-popover [&>svg]:size-4';

/**
 * The icon stands between the tags and so wins over any `children` in the spread props.
 */
export function SelectScrollUpButton({ className, ...props }: Styled<BaseSelect.ScrollUpArrow.Props>) {
  return (
    <BaseSelect.ScrollUpArrow
      data-slot="select-scroll-up-button"
      className={cn(scrollArrow, 'top-0', className)}
      {...props}
    >
      <ChevronUp />
    </BaseSelect.ScrollUpArrow>
  );
}

export function SelectScrollDownButton({ className, ...props }: Styled<BaseSelect.ScrollDownArrow.Props>) {
  return (
    <BaseSelect.ScrollDownArrow
      data-slot="select-scroll-down-button"
      className={cn(scrollArrow, 'bottom-0', className)}
      {...props}
    >
      <ChevronDown />
    </BaseSelect.ScrollDownArrow>
  );
}
