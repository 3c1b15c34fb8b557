/*
 * Offers the entries of `appearanceScales` as a toggle group and writes the chosen one to the
 * appearance. The group deals in strings, so scales are turned into strings for it and looked up
 * again on a change.
 */
import { useRef } from 'react';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { holdInPlace } from '#page/lib/layout/scroll-box.ts';
import { appearanceScales, useAppearance } from '#page/lib/theme/appearance.ts';

/** How large everything is drawn. `labelledBy` is the id of what names it. */
export function ScaleChoice({ labelledBy, size }: { labelledBy: string; size?: 'sm' }) {
  const { scale, update } = useAppearance();
  const group = useRef<HTMLDivElement>(null);
  return (
    <ToggleGroup
      ref={group}
      aria-labelledby={labelledBy}
      size={size}
      className="tabular-nums"
      value={[String(scale)]}
      onValueChange={([next]) => {
        // An empty selection leaves `next` undefined; nothing matches then, and the current scale
        // stays.
        const chosen = appearanceScales.find((value) => String(value) === next);
        if (chosen) holdInPlace(group.current!, () => update({ scale: chosen }));
      }}
    >
      {appearanceScales.map((value) => (
        <ToggleGroupItem key={value} value={String(value)}>
          {inPercent(value)}
        </ToggleGroupItem>
      ))}
    </ToggleGroup>
  );
}
