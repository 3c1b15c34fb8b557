/*
 * A button that stays pressed, along with the class recipe that toggle groups use for their items
 * too. `Toggle` follows its own focus in order to choose between two kinds of disabled: the real
 * one, and one that merely looks and reads as disabled so that the keyboard user's place isn't
 * lost.
 */
import { Toggle as BaseToggle } from '@base-ui/react/toggle';
import type { VariantProps } from 'tailwind-variants';
import { tv } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';
import { useFocused } from './use-focused.ts';

/**
 * The pressed and disabled looks are each written for both ARIA and data attributes.
 * `aria-disabled` dims the button but, unlike the real state, leaves pointer events on.
 */
export const toggleVariants = tv({
  base: [
    'inline-flex shrink-0 cursor-default items-center justify-center gap-1.5 rounded-md text-sm font-medium whitespace-nowrap text-muted-foreground transition-colors select-none',
    'hover:text-foreground aria-pressed:bg-(--pressed) aria-pressed:text-foreground data-pressed:bg-(--pressed) data-pressed:text-foreground',
    'disabled:pointer-events-none disabled:opacity-50 data-disabled:pointer-events-none data-disabled:opacity-50 aria-disabled:opacity-50',
    'aria-invalid:outline-2 aria-invalid:outline-destructive',
    "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-4",
  ],
  variants: {
    variant: {
      default: 'bg-transparent',
      outline: 'border border-input bg-transparent',
      /** Inside a group of the same look. */
      segmented: [
        'aria-pressed:bg-background aria-pressed:shadow-sm data-pressed:bg-background data-pressed:shadow-sm',
        'dark:aria-pressed:bg-sidebar-row-active dark:data-pressed:bg-sidebar-row-active',
      ],
    },
    size: {
      default: 'h-8 min-w-8 px-2.5',
      sm: "h-6 min-w-6 rounded-sm px-2 text-xs [&_svg:not([class*='size-'])]:size-3.5",
      lg: 'h-9 min-w-9 px-3',
    },
  },
  // After the sizes, whose heights are the group's here.
  compoundVariants: [
    { variant: 'segmented', class: 'h-full min-w-0 flex-auto rounded-[calc(var(--control-radius)-3px)]' },
  ],
  defaultVariants: { variant: 'default', size: 'default' },
});

export function Toggle({
  className,
  variant = 'default',
  size = 'default',
  disabled = false,
  onPressedChange,
  ...props
}: Styled<BaseToggle.Props> & VariantProps<typeof toggleVariants>) {
  const [focused, watched] = useFocused(props);
  // Most often its own press is being saved.
  const waits = disabled && focused;
  // Say a press makes the caller set `disabled` while it saves. The button has the focus, so
  // `disabled` stays false, `aria-disabled` appears, and a further press is cancelled before the
  // state can flip. Once the focus moves away, the button becomes really disabled. These props
  // must follow the spreads to take effect.
  return (
    <BaseToggle
      data-slot="toggle"
      data-variant={variant}
      data-size={size}
      className={toggleVariants({ variant, size, className })}
      {...props}
      {...watched}
      disabled={disabled && !focused}
      aria-disabled={waits || undefined}
      onPressedChange={waits ? (_pressed, { cancel }) => cancel() : onPressedChange}
    />
  );
}
