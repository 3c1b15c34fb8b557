import { memo, type ComponentType, type ReactNode } from 'react';
import { whenFirstDrawn } from '#page/lib/after-drawing.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import { LazyBoundary } from './lazy-boundary.tsx';

const RETRY_MS = 30_000;

/** A part beside the page that comes once the page stands, so as not to hold the start back; without it the page works on. */
export function latePart<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  placeholder?: ReactNode,
): ComponentType<Props> {
  const Part = retryableLazy<Props>(async () => {
    await whenFirstDrawn();
    return { default: await load() };
  }, placeholder);
  // Not drawn anew with the frame around it.
  return memo((props: Props) => (
    <LazyBoundary fallback={null} retryMs={RETRY_MS}>
      <Part {...props} />
    </LazyBoundary>
  )) as unknown as ComponentType<Props>;
}
