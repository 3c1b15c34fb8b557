import { useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { ApiError, describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { modelLicenceRequirements } from '#page/lib/model-licence.ts';
import { fetchModelCatalogue } from '#page/lib/models/catalogue.ts';
import { installsEnded, requestModelInstall } from '#page/lib/models/install-jobs.ts';
import { refreshModelState } from '#page/lib/models/model-state.ts';
import { resolvePerformanceModelPack, type PerformanceModelPack } from '#page/lib/models/packs.ts';
import { useResolvedLicenceError } from '#page/lib/models/resolved-licence.ts';
import { adoptProfileForTakes, type TierChoice } from '#page/lib/performance/performance-profile.ts';
import { toast } from '#page/lib/toast.ts';
import { activatePack } from './activate-pack.ts';

const PACK_KEYS = [
  queryKeys.modelInstallJobs,
  queryKeys.modelCatalogue,
  queryKeys.modelRecommendations,
  queryKeys.performanceProfile,
];

export const refreshPacks = () => Promise.all(PACK_KEYS.map((queryKey) => queryClient.invalidateQueries({ queryKey })));

const requirementsOf = (error: unknown) => (error instanceof ApiError && modelLicenceRequirements(error.payload)) || [];

const tellFailure = (error: unknown) =>
  void toast.error(tr('models.install_failed', { message: describeError(error) }));

/** Counts the packs put to use, whatever page shows. */
let latestUse = 0;

/** Puts a pack to use: its tier first, so that nothing is downloaded for one that could not be saved. */
export function usePackInstall(setTier: (choice: TierChoice) => Promise<unknown>) {
  const [starting, setStarting] = useState(false);
  const [refused, setRefused] = useState<{ error: unknown; notice: string }>();
  useResolvedLicenceError(refused?.error, () => {
    if (refused) toast.dismiss(refused.notice);
    setRefused(undefined);
  });

  /** Each cause once. The terms that the refusals name are asked for already. */
  function tellRefusals(errors: readonly unknown[]) {
    const unlicensed = errors.filter((error) => requirementsOf(error).length > 0);
    const models = new Map(unlicensed.flatMap(requirementsOf).map((model) => [model.repo_id, model]));
    const others = new Set(errors.filter((error) => !unlicensed.includes(error)).map(describeError));
    for (const reason of others) toast.error(reason);
    if (models.size === 0) return;
    const payload = { code: 'model_licence_required', models: [...models.values()] };
    setRefused({ error: { payload }, notice: toast.error(describeError(unlicensed[0])) });
  }

  /** The installed models of the pack take over, and it is called in use only once all of them have. */
  async function activate({ models, missing }: PerformanceModelPack, label: string) {
    const failures = await activatePack(models);
    // The tier comes to other settings with another engine.
    await adoptProfileForTakes();
    await refreshModelState();
    tellRefusals(failures);
    if (missing.length === 0 && failures.length === 0) toast.success(tr('models.pack_ready', { tier: label }));
  }

  async function activateLater({ tier }: PerformanceModelPack, awaited: readonly string[], label: string) {
    const use = latestUse;
    await installsEnded(awaited);
    const pack = resolvePerformanceModelPack((await fetchModelCatalogue()).models, tier);
    const arrived = pack.models.some(({ repo_id, installed }) => installed && awaited.includes(repo_id));
    // Whoever has chosen another pack by now wants that one.
    if (arrived && use === latestUse) await activate(pack, label);
  }

  async function install(pack: PerformanceModelPack, tier: TierChoice['tier'], label: string): Promise<void> {
    latestUse += 1;
    setStarting(true);
    try {
      await setTier({ tier, family: null });
      if (pack.missing.length === 0) {
        await activate(pack, label);
        return;
      }
      const missing = pack.missing.map(({ repo_id }) => repo_id);
      const requests = await Promise.allSettled(missing.map(requestModelInstall));
      const started = missing.filter((_, index) => requests[index]?.status === 'fulfilled');
      if (started.length > 0) toast.success(tr('models.started_downloading', { count: started.length }));
      tellRefusals(requests.flatMap((request) => (request.status === 'rejected' ? [request.reason as unknown] : [])));
      await refreshPacks();
      if (started.length === 0) return;
      void activateLater(pack, started, label).catch(tellFailure);
    } catch (error) {
      tellFailure(error);
    } finally {
      setStarting(false);
    }
  }

  return { starting, install };
}
