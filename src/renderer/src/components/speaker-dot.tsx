import type { CSSProperties } from 'react';
import { cn } from '#page/lib/cn.ts';

/** Far apart, also for most who see few colours. After the last one they begin again. */
const HUES = [215, 75, 340, 150, 260, 25];

/** The colour of the speaker at this place in the cast, for whatever else wears it. */
export const speakerColor = (place: number): CSSProperties => ({
  ['--speaker-hue' as string]: HUES[place % HUES.length],
});

interface SpeakerDotProps {
  /** The speaker's place in the cast, from 0. */
  place: number;
  /** A colour of the speaker's own. */
  color?: string | null | undefined;
  className?: string;
}

/** Tells one speaker's lines from another's. The name stands beside it. */
export function SpeakerDot({ place, color, className }: SpeakerDotProps) {
  return (
    <span
      aria-hidden
      data-slot="speaker-dot"
      className={cn('speaker-fill size-1.5 shrink-0 rounded-full', className)}
      style={color ? { backgroundColor: color } : speakerColor(place)}
    />
  );
}
