import type { FitOptions, TimingStrategy } from '#shared/wire/dubbing.ts';
import { clamp } from '#shared/utils/clamp.ts';

/** Seconds that a line takes at its own pace, has, and may use of the pause behind it. */
export interface Slot {
  natural: number;
  slot: number;
  gap: number;
}

export interface Fit {
  /** How much faster than at its own pace it is spoken. */
  pace: number;
  /** How much longer the picture lasts meanwhile. */
  stretch: number;
}

/** For lips to fit, words may be hurried as far as they can be understood, and hardly drawn out. */
const STRICT = { slowest: 0.8, fastest: 2.4 };
/** Nobody hears that somebody speaks so much faster. */
const UNHEARD = 1.12;
const SMART: Required<FitOptions> = {
  allow_video_retime: true,
  gap_guard_s: 0.1,
  min_audio_rate: 0.85,
  max_audio_only_rate: 1.25,
  audio_rate_cap: 1.5,
  video_slow_cap: 1.5,
};
export const SLOWEST_PICTURE = 4;

/** Brings a line and its time together. */
export function fitLine({ natural, slot, gap }: Slot, timing: TimingStrategy, options: FitOptions = {}): Fit {
  const needed = natural / slot;
  if (timing === 'strict_slot') return { pace: clamp(needed, STRICT.slowest, STRICT.fastest), stretch: 1 };
  if (timing === 'concise') return { pace: clamp(natural / (slot + gap), 1, UNHEARD), stretch: 1 };
  if (timing === 'stretch_video') return { pace: 1, stretch: clamp(needed, 1, SLOWEST_PICTURE) };
  const limits = { ...SMART, ...options };
  if (needed <= 1) return { pace: clamp(needed, limits.min_audio_rate, 1), stretch: 1 };
  const room = slot + Math.max(0, gap - limits.gap_guard_s);
  const wanted = Math.max(1, natural / room);
  const cap = Math.max(1, limits.audio_rate_cap);
  const slowing = limits.allow_video_retime ? Math.max(1, limits.video_slow_cap) : 1;
  const pace = Math.min(wanted, slowing > 1 ? Math.min(cap, limits.max_audio_only_rate) : cap);
  // Once the picture has to give way, it does so before the words are hurried beyond what sounds natural.
  const stretch = clamp((natural / pace - (room - slot)) / slot, 1, slowing);
  const left = natural / (slot * stretch + room - slot);
  return { pace: clamp(left, pace, cap), stretch };
}
