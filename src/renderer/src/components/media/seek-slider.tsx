import { useState, type KeyboardEvent } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import { RangeInput } from './range-input.tsx';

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

/** The position in a clip. */
export function SeekSlider({ time, length, disabled, onSeek, className }: SeekSliderProps) {
  const { t } = useTranslation();
  // Until the player reports again it stands where it was sent: a second key press goes on from there.
  const [sent, setSent] = useState<{ from: number; to: number }>();
  if (sent && sent.from !== time) setSent(undefined);
  const position = sent?.to ?? (Number.isFinite(time) ? time : 0);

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
    <RangeInput
      max={length > 0 ? length : 1}
      step={0.01}
      value={length > 0 ? position : 0}
      disabled={disabled}
      aria-label={t('player.seek')}
      aria-valuetext={formatClock(position)}
      onChange={(event) => seek(event.currentTarget.valueAsNumber)}
      onKeyDown={onKeyDown}
      className={className}
    />
  );
}
