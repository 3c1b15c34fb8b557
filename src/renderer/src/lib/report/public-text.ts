import { accountNames, scrubPublic } from '#shared/utils/scrub-public.ts';
import { getBridge } from '../bridge.ts';

/** Takes out what nobody else may read; `sources` is all that the text is made of. */
export function publicScrubber(sources: unknown): (text: string | null | undefined) => string {
  const names = [...(getBridge()?.app.accountNames ?? []), ...accountNames(sources)];
  return (text) => scrubPublic(text, names);
}
