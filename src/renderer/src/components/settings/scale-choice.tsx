import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { appearanceScales, useAppearance } from '#page/lib/theme/appearance.ts';

/** How large everything is drawn. `labelledBy` is the id of what names it. */
export function ScaleChoice({ labelledBy, size }: { labelledBy: string; size?: 'sm' }) {
  const { scale, update } = useAppearance();
  return (
    <ToggleGroup
      aria-labelledby={labelledBy}
      size={size}
      className="tabular-nums"
      value={[String(scale)]}
      onValueChange={([next]) => {
        const chosen = appearanceScales.find((value) => String(value) === next);
        if (chosen) update({ scale: chosen });
      }}
    >
      {appearanceScales.map((value) => (
        <ToggleGroupItem key={value} value={String(value)}>
          {value}%
        </ToggleGroupItem>
      ))}
    </ToggleGroup>
  );
}
