import { useState, type KeyboardEvent } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import { cn } from '#page/lib/cn.ts';

/** Seconds that an arrow key moves: the slider's own step is for the pointer. */
const KEY_STEP = 1;

interface SeekSliderProps {
  time: number;
  /** What the slider spans; 0 while it isn't known. */
  length: number;
  disabled: boolean;
  onSeek: (time: number) => void;
  className?: string;
}

/** The position in a clip. Its unplayed part takes the colour `--rest`. */
export function SeekSlider({ time, length, disabled, onSeek, className }: SeekSliderProps) {
  const { t } = useTranslation();
  // Until the player reports again it stands where it was sent: a second key press goes on from there.
  const [sent, setSent] = useState<{ from: number; to: number }>();
  if (sent && sent.from !== time) setSent(undefined);
  const position = sent?.to ?? (Number.isFinite(time) ? time : 0);
  const played = length > 0 ? Math.min(100, Math.max(0, (100 * position) / length)) : 0;

  const seek = (to: number) => {
    setSent({ from: time, to });
    onSeek(to);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const step = { ArrowRight: KEY_STEP, ArrowUp: KEY_STEP, ArrowLeft: -KEY_STEP, ArrowDown: -KEY_STEP }[event.key];
    if (!step) return;
    event.preventDefault();
    seek(Math.min(length, Math.max(0, position + step)));
  };

  return (
    <input
      type="range"
      min={0}
      max={length > 0 ? length : 1}
      step={0.01}
      value={position}
      disabled={disabled}
      aria-label={t('player.seek')}
      aria-valuetext={formatClock(position)}
      onChange={(event) => seek(event.currentTarget.valueAsNumber)}
      onKeyDown={onKeyDown}
      style={{ ['--played' as string]: `${played}%` }}
      className={cn(
        'm-0 h-4 w-full cursor-default appearance-none rounded-sm bg-transparent disabled:opacity-50',
        '[&::-webkit-slider-runnable-track]:h-1 [&::-webkit-slider-runnable-track]:rounded-full',
        '[&::-webkit-slider-runnable-track]:bg-[linear-gradient(to_right,var(--primary)_var(--played),var(--rest,var(--input))_0)]',
        '[&::-webkit-slider-thumb]:-mt-[5px] [&::-webkit-slider-thumb]:size-3.5 [&::-webkit-slider-thumb]:appearance-none',
        '[&::-webkit-slider-thumb]:rounded-full [&::-webkit-slider-thumb]:border [&::-webkit-slider-thumb]:border-input',
        '[&::-webkit-slider-thumb]:bg-white [&::-webkit-slider-thumb]:shadow-sm',
        className,
      )}
    />
  );
}
