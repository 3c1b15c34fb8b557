/*
 * Draws a small rounded label whose look comes from a table of class names, chosen by `variant`.
 * `Badge` puts the variant and the caller's classes through that table and hands the result to
 * Base UI's `useRender`, which makes a `span` or the element that `render` asks for.
 */
import { mergeProps } from '@base-ui/react/merge-props';
import { useRender } from '@base-ui/react/use-render';
import type { VariantProps } from 'tailwind-variants';
import { tv } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';

/**
 * Classes that begin with `[a]:` apply only when the badge itself is rendered as a link, so a
 * plain `span` in those variants doesn't react to the pointer.
 */
export const badgeVariants = tv({
  base: [
    'inline-flex h-5 w-fit shrink-0 items-center justify-center gap-1 rounded-full border border-transparent px-2',
    'text-xs font-medium whitespace-nowrap transition-colors',
    'aria-invalid:border-destructive aria-invalid:outline-destructive',
    '[&>svg]:pointer-events-none [&>svg]:size-3 [&>svg]:shrink-0',
  ],
  variants: {
    variant: {
      default: 'bg-primary text-primary-foreground [a]:hover:bg-[color-mix(in_oklab,var(--primary)_90%,black)]',
      secondary:
        'bg-secondary text-secondary-foreground [a]:hover:bg-[color-mix(in_oklab,var(--secondary),var(--foreground)_5%)]',
      destructive: [
        'bg-[color-mix(in_oklab,var(--destructive)_var(--danger),transparent)] text-destructive-foreground',
        '[a]:hover:bg-[color-mix(in_oklab,var(--destructive)_var(--danger-hover),transparent)]',
        'focus-visible:outline-destructive',
      ],
      warning: 'bg-warning-surface text-warning-foreground',
      /** Quiet: only its tick is green. */
      success: 'bg-secondary text-secondary-foreground [&>svg]:text-success',
      outline: 'border-border text-foreground [a]:hover:bg-muted',
      ghost: 'hover:bg-muted',
      link: 'text-primary-ink underline-offset-3 hover:underline',
    },
  },
  defaultVariants: { variant: 'default' },
});

export type BadgeProps = Styled<useRender.ComponentProps<'span'>> & VariantProps<typeof badgeVariants>;

export function Badge({ className, variant = 'default', render, ...props }: BadgeProps) {
  // `state` ends up as data attributes: a warning badge carries `data-slot="badge"` and
  // `data-variant="warning"`. That is why `variant` has its default in the parameters too, and not
  // only in the table.
  return useRender({
    defaultTagName: 'span',
    render,
    props: mergeProps<'span'>({ className: badgeVariants({ variant, className }) }, props),
    state: { slot: 'badge', variant },
  });
}
