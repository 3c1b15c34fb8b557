import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { rememberSetupCompleted } from '#page/lib/setup-progress.ts';

/** The studio opens on what the first start has installed, and lets a voice be heard at once. */
export async function enterStudio(open: () => void): Promise<void> {
  const stale = [queryKeys.modelCatalogue, queryKeys.engines];
  await Promise.allSettled(stale.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
  rememberSetupCompleted();
  open();
  queueMicrotask(() => window.dispatchEvent(new Event('ondrelle:first-sound')));
}
