import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { FIRST_SOUND_EVENT } from '#page/lib/first-sound.ts';
import type { Pages } from '#page/lib/pages/use-pages.ts';
import { rememberSetupCompleted } from '#page/lib/setup-progress.ts';

/** The studio opens on what the first start has installed, and where a voice will greet: no page changes under a hand. */
export async function enterStudio({ hasPage, navigate }: Pages, open: () => void): Promise<void> {
  const stale = [queryKeys.modelCatalogue, queryKeys.engines];
  await Promise.allSettled([
    ...stale.map((queryKey) => queryClient.invalidateQueries({ queryKey })),
    hasPage('/design') && navigate('/design'),
  ]);
  rememberSetupCompleted();
  open();
  queueMicrotask(() => window.dispatchEvent(new Event(FIRST_SOUND_EVENT)));
}
