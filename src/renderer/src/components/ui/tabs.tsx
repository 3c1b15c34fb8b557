/*
 * Dresses Base UI's tabs in two looks, a filled bar and an underline. The root sets the direction,
 * and the list publishes its look as `data-variant`, which the triggers read through the
 * `group/tabs-list` name, so a trigger takes no variant of its own.
 */
import { Tabs as BaseTabs } from '@base-ui/react/tabs';
import type { VariantProps } from 'tailwind-variants';
import { cn, tv } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';

/**
 * `orientation` is taken out because it is needed twice: by the toolkit and as the attribute that
 * the classes test. Horizontal tabs stack the list above the panel; vertical ones put them side by
 * side.
 */
export function Tabs({ className, orientation = 'horizontal', ...props }: Styled<BaseTabs.Root.Props>) {
  return (
    <BaseTabs.Root
      data-slot="tabs"
      data-orientation={orientation}
      orientation={orientation}
      className={cn('flex min-w-0 gap-2 data-[orientation=horizontal]:flex-col', className)}
      {...props}
    />
  );
}

/**
 * The group name in `base` must stay the same as in the trigger's classes, or the active tab loses
 * its look.
 */
export const tabsListVariants = tv({
  base: 'group/tabs-list flex shrink-0 items-center text-muted-foreground data-[orientation=horizontal]:h-8 data-[orientation=vertical]:flex-col data-[orientation=vertical]:items-stretch',
  variants: {
    variant: {
      default: 'rounded-md bg-muted p-[3px]',
      line: 'gap-1 rounded-none bg-transparent',
    },
  },
  defaultVariants: { variant: 'default' },
});

export function TabsList({
  className,
  variant = 'default',
  ...props
}: Styled<BaseTabs.List.Props> & VariantProps<typeof tabsListVariants>) {
  return (
    <BaseTabs.List
      data-slot="tabs-list"
      data-variant={variant}
      className={tabsListVariants({ variant, className })}
      {...props}
    />
  );
}

/**
 * In the filled list a tab fits exactly at 16px to the rem: 32px less twice 3px of padding leaves
 * 26px, which is `min-h-6.5`. The corner radius is smaller by the same 3px, to follow the list's.
 * The underline is an `after` layer that shows only on the active tab of a `line` list; in
 * vertical tabs it moves to the end edge.
 */
export function TabsTrigger({ className, ...props }: Styled<BaseTabs.Tab.Props>) {
  return (
    <BaseTabs.Tab
      data-slot="tabs-trigger"
      className={cn(
        'relative inline-flex h-full min-h-6.5 min-w-0 flex-auto cursor-default items-center justify-center gap-1.5 rounded-[calc(var(--control-radius)-3px)] px-2.5 text-sm font-medium whitespace-nowrap transition-colors select-none',
        'hover:text-foreground data-active:text-foreground data-disabled:pointer-events-none data-disabled:opacity-50',
        'group-data-[variant=default]/tabs-list:data-active:bg-background group-data-[variant=default]/tabs-list:data-active:shadow-sm dark:group-data-[variant=default]/tabs-list:data-active:bg-sidebar-row-active',
        'after:absolute after:hidden after:bg-foreground group-data-[variant=line]/tabs-list:data-active:after:block',
        'after:inset-x-0 after:-bottom-0.5 after:h-0.5 data-[orientation=vertical]:justify-start data-[orientation=vertical]:after:inset-x-auto data-[orientation=vertical]:after:inset-y-0 data-[orientation=vertical]:after:end-0 data-[orientation=vertical]:after:h-auto data-[orientation=vertical]:after:w-0.5',
        "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-3.5",
        className,
      )}
      {...props}
    />
  );
}

export function TabsContent({ className, ...props }: Styled<BaseTabs.Panel.Props>) {
  return <BaseTabs.Panel data-slot="tabs-content" className={cn('min-w-0 flex-1 text-sm', className)} {...props} />;
}
