import { Search } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';

/**
 * The parts of a searched list: a field that keeps the focus and names the active option
 * (`aria-activedescendant`), over a list box. Which keys move where is the owner's.
 */
export function CommandSearch({
  className,
  controls,
  activeId,
  ...props
}: ComponentProps<'input'> & { controls: string; activeId: string | undefined }) {
  return (
    <div
      data-slot="command-search"
      className={cn('flex h-12 items-center gap-2.5 border-b px-3.5 text-base', className)}
    >
      <Search className="text-icon-muted" />
      <input
        role="combobox"
        aria-expanded
        aria-autocomplete="list"
        aria-controls={controls}
        aria-activedescendant={activeId}
        autoComplete="off"
        spellCheck={false}
        className="h-full min-w-0 flex-1 bg-transparent outline-none placeholder:text-placeholder"
        {...props}
      />
    </div>
  );
}

export function CommandList({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="command-list"
      role="listbox"
      tabIndex={-1}
      className={cn('max-h-80 overflow-y-auto overscroll-contain p-1.5 outline-none', className)}
      {...props}
    />
  );
}

/** In the place of a list without options: a list box may hold nothing else. Read out as it comes. */
export function CommandNone({ className, ...props }: ComponentProps<'output'>) {
  return <output className={cn('block px-3.5 py-4 text-muted-foreground', className)} {...props} />;
}

/** Stands among the options without being one. */
export function CommandCaption({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div role="presentation" className={cn('px-2 pt-2 pb-1 text-xs text-muted-foreground', className)} {...props} />
  );
}

export const optionLook =
  'flex min-h-9 cursor-default items-center gap-2.5 rounded-md px-2 select-none data-active:bg-accent data-active:text-accent-foreground [&>svg]:text-icon-muted';

export function CommandOption({ className, active, ...props }: ComponentProps<'div'> & { active: boolean }) {
  return (
    <div
      data-slot="command-option"
      role="option"
      tabIndex={-1}
      aria-selected={active}
      data-active={active || undefined}
      className={cn(optionLook, className)}
      {...props}
    />
  );
}
