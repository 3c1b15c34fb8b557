import { useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { requestModelInstall } from '#page/lib/models/install-jobs.ts';
import type { PerformanceModelPack } from '#page/lib/models/packs.ts';
import { useResolvedLicenceError } from '#page/lib/models/resolved-licence.ts';
import type { TierChoice } from '#page/lib/performance/performance-profile.ts';
import { toast } from '#page/lib/toast.ts';

const PACK_KEYS = [
  queryKeys.modelInstallJobs,
  queryKeys.modelCatalogue,
  queryKeys.modelRecommendations,
  queryKeys.performanceProfile,
];

export const refreshPacks = () => Promise.all(PACK_KEYS.map((queryKey) => queryClient.invalidateQueries({ queryKey })));

/** Puts a pack to use: its tier first, so that nothing is downloaded for one that could not be saved. */
export function usePackInstall(setTier: (choice: TierChoice) => Promise<unknown>) {
  const [starting, setStarting] = useState(false);
  const [refused, setRefused] = useState<{ error: unknown; notice: string }>();
  useResolvedLicenceError(refused?.error, () => {
    if (refused) toast.dismiss(refused.notice);
    setRefused(undefined);
  });

  async function install({ missing }: PerformanceModelPack, tier: TierChoice['tier'], label: string): Promise<void> {
    setStarting(true);
    try {
      await setTier({ tier, family: null });
      if (missing.length === 0) {
        toast.success(tr('models.pack_ready', { tier: label }));
        return;
      }
      const requests = await Promise.allSettled(missing.map(({ repo_id }) => requestModelInstall(repo_id)));
      const started = requests.filter(({ status }) => status === 'fulfilled').length;
      if (started > 0) toast.success(tr('models.started_downloading', { count: started }));
      const failure = requests.find(({ status }) => status === 'rejected') as PromiseRejectedResult | undefined;
      if (failure) setRefused({ error: failure.reason, notice: toast.error(describeError(failure.reason)) });
      await refreshPacks();
    } catch (error) {
      toast.error(tr('models.install_failed', { message: describeError(error) }));
    } finally {
      setStarting(false);
    }
  }

  return { starting, install };
}
