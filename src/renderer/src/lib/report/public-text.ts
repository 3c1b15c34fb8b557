import { withoutSecrets } from '#shared/utils/held-secrets.ts';
import { accountNames, scrubPublic, textsIn } from '#shared/utils/scrub-public.ts';
import { withoutMarks } from '#shared/utils/held-together.ts';
import { getBridge } from '../bridge.ts';

type Scrubber = (text: string | null | undefined) => string;

/** Takes out what nobody else may read; `sources` is all that the text is made of. */
export function publicScrubber(sources: unknown, secrets: readonly string[] = []): Scrubber {
  const names = [...(getBridge()?.app.accountNames ?? []), ...accountNames(sources)];
  return (text) => scrubPublic(withoutSecrets(withoutMarks(text ?? ''), secrets), names);
}

/** The same, also for secrets of the application that look like any other word: only the host knows them. */
export async function reportScrubber(sources: unknown): Promise<Scrubber> {
  return publicScrubber(sources, await getBridge()?.backend.findSecrets(textsIn(sources).join('\n')));
}
