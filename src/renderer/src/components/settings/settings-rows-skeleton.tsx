import { Skeleton } from '../ui/skeleton.tsx';

interface SettingsRowsSkeletonProps {
  label: string;
  rows?: number;
  /** As high as the rows that come, so that nothing moves. */
  rowHeight?: string;
}

/** Stands for the rows of a panel until what they show is known. */
export function SettingsRowsSkeleton({ label, rows = 2, rowHeight = '3.5rem' }: SettingsRowsSkeletonProps) {
  return (
    <div role="status" aria-label={label} className="divide-y">
      <span className="sr-only">{label}</span>
      {Array.from({ length: rows }, (_, row) => (
        <div
          key={row}
          aria-hidden
          className="flex items-center justify-between gap-6 px-4"
          style={{ height: rowHeight }}
        >
          <div className="grid gap-2">
            <Skeleton className="h-3 w-32" />
            <Skeleton className="h-2.5 w-56 max-w-full" />
          </div>
          <Skeleton className="h-8 w-20" />
        </div>
      ))}
    </div>
  );
}
