import type { CSSProperties } from 'react';

/** Far apart, also for most who see few colours. After the last one they begin again. */
const HUES = [215, 75, 340, 150, 260, 25];

/** Tells one speaker's lines from another's, by the speaker's place in the cast, from 0. The name stands beside it. */
export const SpeakerDot = ({ place }: { place: number }) => (
  <span
    aria-hidden
    data-slot="speaker-dot"
    className="speaker-fill size-1.5 forced-color-adjust-none shrink-0 rounded-full"
    style={{ '--speaker-hue': HUES[place % HUES.length] } as CSSProperties}
  />
);
