import { ChevronRight } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

interface DisclosureSectionProps extends Omit<ComponentProps<'details'>, 'title' | 'onToggle'> {
  title: ReactNode;
  icon?: ReactNode;
  /** What the section holds, in a word or a figure. */
  meta?: ReactNode;
  /** Folds or unfolds it whenever the value changes; in between it is the user's. */
  open?: boolean;
  onToggle?: (open: boolean) => void;
}

/** A part of a panel that folds to one line. What is in it stays in the document. */
export function DisclosureSection({
  title,
  icon,
  meta,
  onToggle,
  className,
  children,
  ...props
}: DisclosureSectionProps) {
  return (
    <details
      data-slot="disclosure-section"
      className={cn(
        'border-t [interpolate-size:allow-keywords] open:details-content:h-auto',
        'details-content:h-0 details-content:overflow-clip details-content:[overflow-clip-margin:16px]',
        'details-content:transition-[height,content-visibility] details-content:transition-discrete details-content:duration-200',
        className,
      )}
      onToggle={(event) => onToggle?.(event.currentTarget.open)}
      {...props}
    >
      <summary className="group flex min-h-10 cursor-default list-none items-center gap-2 rounded-sm select-none [&::-webkit-details-marker]:hidden [&>svg]:text-icon-muted">
        {icon}
        <span className="min-w-0 flex-1 font-medium wrap-anywhere">{title}</span>
        {meta !== undefined && meta !== null && meta !== '' && (
          <span className="max-w-[45%] shrink-0 truncate font-normal text-muted-foreground tabular-nums">{meta}</span>
        )}
        <ChevronRight
          aria-hidden
          className="turns transition-transform group-hover:text-foreground [[open]>summary>&]:rotate-90 rtl:[[open]>summary>&]:-rotate-90"
        />
      </summary>
      <div className="pt-1 pb-4">{children}</div>
    </details>
  );
}
