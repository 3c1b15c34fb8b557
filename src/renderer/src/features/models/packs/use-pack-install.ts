import { useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { ApiError, describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { announceModelLicenceRequired, modelLicenceRequirements } from '#page/lib/model-licence.ts';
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

const requirementsOf = (error: unknown) => (error instanceof ApiError && modelLicenceRequirements(error.payload)) || [];

/** Puts a pack to use: its tier first, so that nothing is downloaded for one that could not be saved. */
export function usePackInstall(setTier: (choice: TierChoice) => Promise<unknown>) {
  const [starting, setStarting] = useState(false);
  const [refused, setRefused] = useState<{ error: unknown; notice: string }>();
  useResolvedLicenceError(refused?.error, () => {
    if (refused) toast.dismiss(refused.notice);
    setRefused(undefined);
  });

  /** Each cause once, and all terms in one question: every refusal has asked for its own model's alone. */
  function tellRefusals(errors: readonly unknown[]) {
    const unlicensed = errors.filter((error) => requirementsOf(error).length > 0);
    const models = new Map(unlicensed.flatMap(requirementsOf).map((model) => [model.repo_id, model]));
    const others = new Set(errors.filter((error) => !unlicensed.includes(error)).map(describeError));
    for (const reason of others) toast.error(reason);
    if (models.size === 0) return;
    const payload = { code: 'model_licence_required', models: [...models.values()] };
    announceModelLicenceRequired(payload);
    setRefused({ error: { payload }, notice: toast.error(describeError(unlicensed[0])) });
  }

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
      tellRefusals(requests.flatMap((request) => (request.status === 'rejected' ? [request.reason as unknown] : [])));
      await refreshPacks();
    } catch (error) {
      toast.error(tr('models.install_failed', { message: describeError(error) }));
    } finally {
      setStarting(false);
    }
  }

  return { starting, install };
}
