/*
 * Draws a titled list of counts with a bar for each, scaled to the largest. Names serve as keys,
 * so they must be unique within the rows. The bars are hidden from screen readers, which get the
 * number instead.
 */
import type { UsageCount } from '#shared/wire/usage.ts';

/** How often there is each of several things, against the most frequent. */
export function Bars({ title, rows }: { title: string; rows: readonly UsageCount[] }) {
  if (rows.length === 0) return null;
  // Counts of 8 and 2 give widths of 100% and 25%. The 1 prevents a division by zero when all
  // counts are 0.
  const most = Math.max(1, ...rows.map(({ count }) => count));
  return (
    <div className="grid gap-2.5 px-4 py-3">
      <h3 className="font-medium">{title}</h3>
      <dl className="grid gap-2.5">
        {rows.map(({ name, count }) => (
          <div key={name} className="grid grid-cols-[minmax(0,2fr)_minmax(0,3fr)_auto] items-center gap-3">
            <dt className="truncate text-muted-foreground" title={name}>
              <bdi>{name}</bdi>
            </dt>
            <dd aria-hidden>
              <div
                className="h-1.5 rounded-full bg-icon-muted transition-[width] duration-300 motion-reduce:transition-none"
                style={{ width: `${Math.round((count / most) * 100)}%` }}
              />
            </dd>
            <dd className="min-w-10 text-end tabular-nums">{count}</dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
