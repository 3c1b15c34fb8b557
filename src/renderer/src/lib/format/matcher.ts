import { fold } from './fold.ts';

/** Tells whether one of some texts holds what somebody looks for. An empty query is found everywhere. */
export function matcher(query: string): (...texts: readonly (string | null | undefined)[]) => boolean {
  const wanted = fold(query.trim());
  return (...texts) => !wanted || texts.some((text) => typeof text === 'string' && fold(text).includes(wanted));
}
