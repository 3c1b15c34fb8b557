/*
 * Puts a label and the current value above a slider with a single thumb. The slider works with a
 * list of values, so the number is wrapped on the way in and unwrapped on the way out.
 */
import { useId } from 'react';
import { Slider } from '#page/components/ui/slider.tsx';

interface LabelledSliderProps {
  label: string;
  value: number;
  /** As it stands beside the label. */
  shown?: string;
  min: number;
  max: number;
  step: number;
  disabled: boolean;
  onChange: (value: number) => void;
}

export function LabelledSlider({ label, value, shown = String(value), onChange, ...props }: LabelledSliderProps) {
  // Ties the visible label to the thumb, which is the part that takes the focus. Props that aren't
  // taken out above go straight to the slider.
  const id = useId();
  return (
    <div className="grid gap-1">
      <div className="flex justify-between gap-2">
        <span id={id}>{label}</span>
        <output className="tabular-nums">{shown}</output>
      </div>
      <Slider
        value={[value]}
        thumbProps={{ 'aria-labelledby': id }}
        onValueChange={(next) => onChange(Array.isArray(next) ? next[0]! : Number(next))}
        {...props}
      />
    </div>
  );
}
