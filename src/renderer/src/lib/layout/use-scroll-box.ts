import { useState } from 'react';
import { useMediaQuery } from '../hooks/use-media-query.ts';

/** The same as `low` in the styles. */
export const LOW_WINDOW = '(height < 32rem)';

/**
 * What scrolls a part of the page with `page-scroll`, and the ref for that part: in a low window it is the whole page.
 */
export function useScrollBox(): [box: HTMLElement | null, part: (part: HTMLElement | null) => void] {
  const [part, setPart] = useState<HTMLElement | null>(null);
  const isLow = useMediaQuery(LOW_WINDOW);
  return [(isLow && part?.closest<HTMLElement>('[data-slot=page]')) || part, setPart];
}
