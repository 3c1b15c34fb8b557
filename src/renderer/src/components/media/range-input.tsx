/*
 * A styled range input whose filled part is a gradient on the track. The value is turned into a
 * percentage, passed to the CSS as `--share`, and the gradient changes colour at that point.
 */
import type { ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';

/**
 * The type, the minimum and a non-numeric value are taken out because the remaining props are
 * spread last onto the input and would override what is set there.
 */
interface RangeInputProps extends Omit<ComponentProps<'input'>, 'type' | 'value' | 'min'> {
  value: number;
  max: number;
}

/** A thin bar from 0 to `max`, filled up to its value. The rest takes the colour `--rest`. */
export function RangeInput({ value, max, className, style, ...props }: RangeInputProps) {
  // A value of 30 with a `max` of 120 gives 25 percent. The clamp keeps the fill within the track:
  // 150 of 120 would be 125 and becomes 100.
  const share = Math.min(100, Math.max(0, (100 * value) / max));
  return (
    <input
      type="range"
      min={0}
      max={max}
      value={value}
      style={{ ['--share' as string]: `${share}%`, ...style }}
      className={cn(
        'm-0 h-4 w-full cursor-default appearance-none rounded-sm bg-transparent disabled:opacity-50',
        'forced-colors:forced-color-adjust-none forced-colors:[--input:GrayText] forced-colors:[--primary:Highlight] forced-colors:[--rest:GrayText]',
        '[&::-webkit-slider-runnable-track]:h-1 [&::-webkit-slider-runnable-track]:rounded-full',
        '[&::-webkit-slider-runnable-track]:bg-[linear-gradient(to_right,var(--primary)_var(--share),var(--rest,var(--input))_0)]',
        '[&::-webkit-slider-thumb]:-mt-[5px] [&::-webkit-slider-thumb]:size-3.5 [&::-webkit-slider-thumb]:appearance-none',
        '[&::-webkit-slider-thumb]:rounded-full [&::-webkit-slider-thumb]:border [&::-webkit-slider-thumb]:border-input',
        '[&::-webkit-slider-thumb]:bg-white [&::-webkit-slider-thumb]:shadow-sm',
        className,
      )}
      {...props}
    />
  );
}
