import { useMediaQuery } from '#page/lib/hooks/use-media-query.ts';

/** How many columns stand side by side. What has none of its own is behind a tab. */
export type CallsLayout = 'three' | 'two' | 'one';

export function useCallsLayout(): CallsLayout {
  const three = useMediaQuery('(min-width: 1440px)');
  const two = useMediaQuery('(min-width: 1024px)');
  return three ? 'three' : two ? 'two' : 'one';
}
