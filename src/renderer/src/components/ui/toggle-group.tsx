/*
 * Lets toggles act as one choice and share one look. The group hands its variant, size, spacing
 * and direction down through a context, and each item combines them with its own props to pick its
 * classes. While the group is disabled but holds the focus, it is only marked as disabled and
 * stops reporting changes, because really disabled buttons would lose the focus.
 */
import { Toggle as BaseToggle } from '@base-ui/react/toggle';
import { ToggleGroup as BaseToggleGroup } from '@base-ui/react/toggle-group';
import { createContext, use, useMemo } from 'react';
import type { VariantProps } from 'tailwind-variants';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';
import { toggleVariants } from './toggle.tsx';
import { useFocused } from './use-focused.ts';

type Look = VariantProps<typeof toggleVariants>;

/** What a group hands to its items. Its look, where it has one, goes before the item's own. */
export const ToggleGroupContext = createContext<Look & { spacing: number; orientation: 'horizontal' | 'vertical' }>({
  variant: 'default',
  size: 'default',
  spacing: 2,
  orientation: 'horizontal',
});

/**
 * With `spacing` 0 the items join into one bar. A `segmented` group looks like tabs and shares its width out. A group that
 * is disabled by a choice made in it, such as one that is being saved, keeps the focus.
 */
export function ToggleGroup({
  className,
  variant,
  size,
  spacing = variant === 'segmented' ? 0 : 2,
  orientation = 'horizontal',
  style,
  disabled = false,
  onValueChange,
  ...props
}: Styled<Omit<BaseToggleGroup.Props<string>, 'style'>> & Look & { spacing?: number; style?: React.CSSProperties }) {
  const [focused, watched] = useFocused(props);
  const waits = disabled && focused;
  // Kept the same between renders, since a new object would render every item again.
  const context = useMemo(() => ({ variant, size, spacing, orientation }), [variant, size, spacing, orientation]);
  // A `spacing` of 2 makes a gap of 0.5rem, which the caller's `style` can override. `watched`
  // comes after `props`, so it wins where both set the same key.
  return (
    <ToggleGroupContext value={context}>
      <BaseToggleGroup
        data-slot="toggle-group"
        data-variant={variant}
        data-size={size}
        data-spacing={spacing}
        data-orientation={orientation}
        orientation={orientation}
        className={cn(
          'flex w-fit aria-disabled:opacity-50 data-[orientation=vertical]:flex-col data-[orientation=vertical]:items-stretch',
          variant === 'segmented' && ['max-w-full rounded-md bg-muted p-[3px]', trackHeights[size ?? 'default']],
          className,
        )}
        style={{ gap: `${spacing / 4}rem`, ...style }}
        {...props}
        {...watched}
        disabled={disabled && !focused}
        aria-disabled={waits || undefined}
        onValueChange={waits ? undefined : onValueChange}
      />
    </ToggleGroupContext>
  );
}

/**
 * The track's full height, its 3px padding included; segmented items fill what is left, 26px of
 * the 32px by default.
 */
const trackHeights = { sm: 'h-7', default: 'h-8', lg: 'h-9' };

/**
 * Every item but the first drops its leading border and corners, and every item but the last its
 * trailing corners, so neighbours share a single line.
 */
const joined = {
  horizontal: 'not-first:rounded-s-none not-first:border-s-0 not-last:rounded-e-none',
  vertical: 'not-first:rounded-t-none not-first:border-t-0 not-last:rounded-b-none',
};

export function ToggleGroupItem({
  className,
  variant = 'default',
  size = 'default',
  ...props
}: Styled<BaseToggle.Props<string>> & Look) {
  const group = use(ToggleGroupContext);
  // An item's own look counts where the group leaves that part undefined.
  const look = { variant: group.variant ?? variant, size: group.size ?? size };
  // Segmented items have no gap either, but each keeps its own rounded corners.
  const joins = group.spacing === 0 && look.variant !== 'segmented';
  return (
    <BaseToggle
      data-slot="toggle-group-item"
      data-variant={look.variant}
      data-size={look.size}
      data-spacing={group.spacing}
      className={toggleVariants({
        ...look,
        className: cn('focus-visible:z-10', joins && joined[group.orientation], className),
      })}
      {...props}
    />
  );
}
