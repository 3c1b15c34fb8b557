import { Button as BaseButton } from '@base-ui/react/button';
import { useRender } from '@base-ui/react/use-render';
import { isValidElement } from 'react';
import type { VariantProps } from 'tailwind-variants';
import { tv } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';
import { useFocused } from './use-focused.ts';

/** For long words in a narrow place: two lines rather than a button that is cut off. */
export const mayWrap = 'h-auto min-h-8 max-w-full py-1 whitespace-normal';

/** `--pad` is the room beside the label: `flush-start` and `flush-end` pull a quiet button outwards by it. */
export const buttonVariants = tv({
  base: [
    'inline-flex h-8 shrink-0 cursor-default items-center justify-center gap-1.5 rounded-md border border-transparent px-(--pad)',
    'text-sm font-medium whitespace-nowrap select-none transition-[color,background-color,border-color,box-shadow]',
    // A button that reports its own work stays readable.
    'disabled:pointer-events-none disabled:not-aria-busy:opacity-50 data-disabled:pointer-events-none data-disabled:not-aria-busy:opacity-50',
    'aria-invalid:border-destructive aria-invalid:outline-destructive',
    "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-4",
  ],
  variants: {
    variant: {
      default: [
        'bg-primary text-primary-foreground shadow-[0_1px_2px_var(--shade),inset_0_1px_0_var(--shine)]',
        'hover:bg-[color-mix(in_oklab,var(--primary)_90%,black)]',
        'active:bg-[color-mix(in_oklab,var(--primary)_80%,black)] active:shadow-none',
      ],
      outline: 'border-border text-foreground hover:bg-muted active:bg-secondary aria-expanded:bg-muted',
      secondary: [
        'bg-secondary text-secondary-foreground aria-expanded:bg-secondary',
        'hover:bg-[color-mix(in_oklab,var(--secondary),var(--foreground)_5%)]',
        'active:bg-[color-mix(in_oklab,var(--secondary),var(--foreground)_10%)]',
      ],
      ghost: 'hover:bg-muted active:bg-secondary aria-expanded:bg-muted aria-pressed:bg-(--pressed)',
      destructive: [
        'bg-[color-mix(in_oklab,var(--destructive)_var(--danger),transparent)] text-destructive-foreground',
        'hover:bg-[color-mix(in_oklab,var(--destructive)_var(--danger-hover),transparent)]',
        'active:bg-[color-mix(in_oklab,var(--destructive)_var(--danger-press),transparent)]',
        'focus-visible:outline-destructive',
      ],
      link: 'text-primary-ink underline-offset-3 hover:underline',
    },
    size: {
      default: '[--pad:0.75rem]',
      xs: "h-6 gap-1 rounded-sm text-xs [--pad:0.5rem] [&_svg:not([class*='size-'])]:size-3.5",
      sm: "h-7 [--pad:0.625rem] [&_svg:not([class*='size-'])]:size-3.5",
      lg: 'h-9 gap-2 [--pad:0.875rem]',
      icon: 'size-8 px-0 [--pad:calc(0.5rem-1px)]',
      'icon-xs': "size-6 rounded-sm px-0 [--pad:calc(0.3125rem-1px)] [&_svg:not([class*='size-'])]:size-3.5",
      'icon-sm': "size-7 px-0 [--pad:calc(0.4375rem-1px)] [&_svg:not([class*='size-'])]:size-3.5",
      'icon-lg': 'size-9 px-0 [--pad:calc(0.625rem-1px)]',
    },
  },
  compoundVariants: [{ variant: 'link', class: 'h-auto rounded-sm border-0 px-0 [--pad:0px]' }],
  defaultVariants: { variant: 'default', size: 'default' },
});

export type ButtonProps = Styled<BaseButton.Props> & VariantProps<typeof buttonVariants>;

/**
 * With `render` set to a link the button keeps its look and is a plain link to assistive technology. A disabled button
 * with a description can still be reached by keyboard: the description says why it is disabled. One that is disabled by
 * its own work keeps the focus until somebody goes on from there.
 */
export function Button({ className, variant = 'default', size = 'default', ...props }: ButtonProps) {
  const look = {
    'data-slot': 'button',
    'data-variant': variant,
    'data-size': size,
    className: buttonVariants({ variant, size, className }),
  };
  if (isLink(props.render)) return <LinkButton {...look} {...props} />;
  return <PlainButton {...look} {...props} />;
}

function PlainButton({ focusableWhenDisabled = false, ...props }: BaseButton.Props) {
  const [focused, watched] = useFocused(props);
  return (
    <BaseButton
      {...props}
      focusableWhenDisabled={focused || focusableWhenDisabled || props['aria-describedby'] !== undefined}
      {...watched}
    />
  );
}

function LinkButton({ render, ...props }: BaseButton.Props) {
  return useRender({ render: render as useRender.RenderProp, props });
}

function isLink(render: BaseButton.Props['render']) {
  if (!isValidElement<object>(render)) return false;
  return render.type === 'a' || 'href' in render.props || 'to' in render.props;
}
