import { CircleAlert, TriangleAlert } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { cn } from '#page/lib/cn.ts';

const tones = {
  error: { icon: CircleAlert, panel: 'bg-error-surface', ink: 'text-destructive-foreground' },
  warning: { icon: TriangleAlert, panel: 'bg-warning-surface', ink: 'text-warning-foreground' },
};

interface CalloutProps extends Omit<ComponentProps<'div'>, 'title'> {
  tone: keyof typeof tones;
  title: ReactNode;
  actions?: ReactNode;
  /** As one of a panel's rows it runs from edge to edge. */
  asRow?: boolean;
}

/** A message in the place of the thing it is about: red for "failed", amber for "not ready yet". */
export function Callout({ tone, title, actions, asRow = false, className, children, ...props }: CalloutProps) {
  const { icon: Icon, panel, ink } = tones[tone];
  return (
    <div
      data-slot="callout"
      data-tone={tone}
      role={tone === 'error' ? 'alert' : 'status'}
      className={cn(
        'flex items-start gap-2.5',
        asRow ? 'px-4 py-3 first:rounded-t-[11px] last:rounded-b-[11px]' : 'rounded-lg p-3',
        panel,
        className,
      )}
      {...props}
    >
      <Icon className={cn('mt-0.5', ink)} />
      <div className="flex min-w-0 flex-1 flex-wrap items-start gap-x-4 gap-y-2">
        <div className="grid min-w-48 flex-1 gap-1 wrap-anywhere">
          <p className={cn('font-medium', tone === 'error' && ink)}>{title}</p>
          {children}
        </div>
        {actions && <div className="flex flex-wrap items-center gap-2">{actions}</div>}
      </div>
    </div>
  );
}
