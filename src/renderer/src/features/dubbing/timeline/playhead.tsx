import { usePlaybackClock } from '#page/lib/audio/playback-clock.ts';
import { share } from './measures.ts';

/** Where the film stands. Nothing else on the timeline is drawn again while it plays. */
export function Playhead({ source, duration }: { source: string; duration: number }) {
  const clock = usePlaybackClock(source);
  if (clock.duration <= 0) return null;
  return (
    <span
      data-slot="playhead"
      className="pointer-events-none absolute inset-y-0 z-20 w-px bg-primary shadow-[0_0_4px_var(--primary)]"
      style={{ left: share(Math.min(clock.time, duration), duration) }}
    />
  );
}
