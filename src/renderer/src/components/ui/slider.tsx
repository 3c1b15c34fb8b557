/*
 * Draws a slider with one thumb for each number in its value, and marks below the track where
 * `ticks` asks for them. Base UI's root gets the value and the range and handles the dragging; the
 * code here works out how many thumbs to render and where each mark lies. Marks and thumbs must
 * agree on the thumb's size, since the position of a mark is calculated from it.
 */
import { Slider as BaseSlider } from '@base-ui/react/slider';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';

interface SliderProps extends Styled<BaseSlider.Root.Props> {
  /**
   * Spread onto every thumb alike. Its `className` is merged separately afterwards, so it adds to
   * the thumb's look and doesn't replace it.
   */
  thumbProps?: Styled<BaseSlider.Thumb.Props>;
  /** Values with a mark below the track, where it lies flat. */
  ticks?: readonly number[];
}

/** `value` is a list: one thumb for each number in it. `thumbProps` carries the thumbs' names. */
export function Slider({
  className,
  value,
  defaultValue,
  min = 0,
  max = 100,
  thumbProps,
  ticks = [],
  ...props
}: SliderProps) {
  // Only the length is used, to render the thumbs: `[20, 80]` gives two, with indexes 0 and 1.
  // Without a list in either prop the two ends of the range stand in, which also makes two.
  const values = Array.isArray(value) ? value : Array.isArray(defaultValue) ? defaultValue : [min, max];
  // A mark's place is its share of the range, measured between the outermost thumb centres. For
  // tick 25 in 0 to 100 the share is 0.25, so on a track of 16rem it lies at 0.4375 + 15.125 *
  // 0.25, about 4.22rem. A change to the thumb's `size-3.5` (0.875rem) needs both constants
  // changed too. Ticks serve as keys, so they must not repeat.
  return (
    <BaseSlider.Root
      data-slot="slider"
      value={value}
      defaultValue={defaultValue}
      min={min}
      max={max}
      thumbAlignment="edge"
      className={cn('data-[orientation=horizontal]:w-full data-[orientation=vertical]:h-full', className)}
      {...props}
    >
      <BaseSlider.Control className="relative flex w-full touch-none items-center select-none data-disabled:opacity-50 data-[orientation=horizontal]:h-4 data-[orientation=vertical]:h-full data-[orientation=vertical]:min-h-40 data-[orientation=vertical]:w-4 data-[orientation=vertical]:flex-col">
        <BaseSlider.Track
          data-slot="slider-track"
          className="relative grow rounded-full bg-(--input) forced-colors:bg-[GrayText] select-none data-[orientation=horizontal]:h-1 data-[orientation=horizontal]:w-full data-[orientation=vertical]:h-full data-[orientation=vertical]:w-1"
        >
          <BaseSlider.Indicator
            data-slot="slider-range"
            className="rounded-full bg-primary forced-colors:bg-[Highlight] select-none data-[orientation=horizontal]:h-full data-[orientation=vertical]:w-full"
          />
          {values.map((_, index) => (
            <BaseSlider.Thumb
              key={index}
              index={index}
              data-slot="slider-thumb"
              {...thumbProps}
              className={cn(
                'size-3.5 rounded-full border border-input bg-white shadow-sm select-none',
                'has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-ring',
                thumbProps?.className,
              )}
            />
          ))}
        </BaseSlider.Track>
        {ticks.map((tick) => (
          <span
            key={tick}
            aria-hidden
            className="pointer-events-none absolute -bottom-1 h-1 w-px bg-icon-muted forced-colors:bg-[CanvasText]"
            // The thumb's middle stays half a thumb away from the ends.
            style={{ insetInlineStart: `calc(0.4375rem + (100% - 0.875rem) * ${(tick - min) / (max - min)})` }}
          />
        ))}
      </BaseSlider.Control>
    </BaseSlider.Root>
  );
}
