import type { LucideIcon } from 'lucide-react';
import { useId, type ReactNode } from 'react';
import { Slider } from '#page/components/ui/slider.tsx';
import { figure } from '#page/lib/format/figure.ts';

interface SliderFieldProps {
  label: string;
  icon?: LucideIcon;
  value: number;
  /** Stands before the value. */
  note?: ReactNode;
  /** Follows the value, which has as many decimals as the step. */
  suffix?: string;
  /** Stands in the place of the value with its suffix. */
  shown?: string;
  min: number;
  max: number;
  step: number;
  disabled?: boolean;
  onChange: (value: number) => void;
}

const decimals = (step: number) => String(step).split('.')[1]?.length ?? 0;

/** A slider under its name, with the value at the line's end. */
export function SliderField({
  label,
  icon: Icon,
  value,
  note,
  min,
  max,
  step,
  suffix = '',
  shown = figure(value, decimals(step)) + suffix,
  disabled = false,
  onChange,
}: SliderFieldProps) {
  const id = useId();
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] content-start gap-1.5">
      <div className="flex items-center gap-2">
        {Icon && <Icon aria-hidden className="text-icon-muted" />}
        <span id={id} className="min-w-0 flex-1 font-medium">
          {label}
        </span>
        {note}
        <span dir="ltr" className="text-muted-foreground tabular-nums">
          {shown}
        </span>
      </div>
      <Slider
        value={[value]}
        min={min}
        max={max}
        step={step}
        disabled={disabled}
        thumbProps={{ 'aria-labelledby': id }}
        onValueChange={(values) => {
          const [next] = [values].flat();
          if (typeof next === 'number') onChange(next);
        }}
      />
    </div>
  );
}
