/*
 * Saves a tier, requests the downloads that its pack lacks and switches the installed models over
 * to use. With nothing missing, `install` activates at once; otherwise `download` sends the
 * requests and leaves `activateLater` waiting in the background until they have ended. Refusals
 * over licence terms are kept in `refused` together with the step to repeat, and that step runs
 * once the terms are settled. The module-wide counter `latestUse` lets a late activation notice
 * that another install has begun since.
 */
import { useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { ApiError, describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { modelLicenceRequirements } from '#page/lib/models/model-licence.ts';
import { fetchModelCatalogue } from '#page/lib/models/catalogue.ts';
import { installsEnded, requestModelInstall } from '#page/lib/models/install-jobs.ts';
import { refreshModelState } from '#page/lib/models/model-state.ts';
import { resolvePerformanceModelPack, type PerformanceModelPack } from '#page/lib/models/packs.ts';
import { useResolvedLicenceError } from '#page/lib/models/resolved-licence.ts';
import { adoptProfileForTakes, type TierChoice } from '#page/lib/performance/performance-profile.ts';
import { toast } from '#page/lib/toast.ts';
import { activatePack, readChoices, type Choices } from './activate-pack.ts';

const PACK_KEYS = [
  queryKeys.modelInstallJobs,
  queryKeys.modelCatalogue,
  queryKeys.modelRecommendations,
  queryKeys.performanceProfile,
];

export const refreshPacks = () => Promise.all(PACK_KEYS.map((queryKey) => queryClient.invalidateQueries({ queryKey })));

/**
 * Errors that are not about licence terms give an empty list, so callers need only look at its
 * length.
 */
const requirementsOf = (error: unknown) => (error instanceof ApiError && modelLicenceRequirements(error.payload)) || [];

const tellFailure = (error: unknown) =>
  void toast.error(tr('models.install_failed', { message: describeError(error) }));

/** Counts the packs put to use, whatever page shows. */
let latestUse = 0;

/** Puts a pack to use: its tier first, so that nothing is downloaded for one that could not be saved. */
export function usePackInstall(setTier: (choice: TierChoice) => Promise<unknown>) {
  const [starting, setStarting] = useState(false);
  const [refused, setRefused] = useState<{ error: unknown; again: () => Promise<void> }>();
  // `refused` is the value of this render, so it can still be read after the state is cleared.
  // Clearing comes first so that a new refusal from the repeated step is not wiped out.
  const goOn = () => {
    setRefused(undefined);
    if (refused) void atWork(refused.again);
  };
  useResolvedLicenceError(refused?.error, goOn, { goesOn: true });

  async function atWork(task: () => Promise<void>) {
    setStarting(true);
    try {
      await task();
    } catch (error) {
      tellFailure(error);
    } finally {
      setStarting(false);
    }
  }

  /** Each cause once. The terms that the refusals name are asked for already, and the work goes on with them. */
  function tellRefusals(errors: readonly unknown[], again: () => Promise<void>) {
    // Refusals are merged by `repo_id` and other errors by their text. Two refusals that both name
    // model A leave one entry, and two errors with the same message give one toast.
    const unlicensed = errors.filter((error) => requirementsOf(error).length > 0);
    const models = new Map(unlicensed.flatMap(requirementsOf).map((model) => [model.repo_id, model]));
    const others = new Set(errors.filter((error) => !unlicensed.includes(error)).map(describeError));
    for (const reason of others) toast.error(reason);
    if (models.size === 0) return;
    setRefused({ error: { payload: { code: 'model_licence_required', models: [...models.values()] } }, again });
  }

  /**
   * The installed models of the pack take over, and it is called in use only once all of them have. What was chosen
   * since `before` stays.
   */
  async function activate(pack: PerformanceModelPack, label: string, before?: Choices): Promise<void> {
    const { models, missing } = pack;
    // The failures are kept back until profile and model state have been refreshed, because the
    // models that did switch need that in any case. A repeat after a refusal runs this whole step
    // again with the same `before`.
    const failures = await activatePack(models, before);
    // The tier comes to other settings with another engine.
    await adoptProfileForTakes();
    await refreshModelState();
    tellRefusals(failures, () => activate(pack, label, before));
    if (missing.length === 0 && failures.length === 0) toast.success(tr('models.pack_ready', { tier: label }));
  }

  async function activateLater(
    { tier }: PerformanceModelPack,
    awaited: readonly string[],
    label: string,
    before: Choices,
  ) {
    // The count is taken before the wait. If it is 3 here and another install raises it to 4 while
    // the downloads run, the comparison below fails and this pack is left alone.
    const use = latestUse;
    await installsEnded(awaited);
    // The pack passed in still has the installed flags from before the download, so the same tier
    // is resolved again from a fresh catalogue.
    const pack = resolvePerformanceModelPack((await fetchModelCatalogue()).models, tier);
    const arrived = pack.models.some(({ repo_id, installed }) => installed && awaited.includes(repo_id));
    // Whoever has chosen another pack by now wants that one.
    if (arrived && use === latestUse) await activate(pack, label, before);
  }

  async function download(
    pack: PerformanceModelPack,
    missing: readonly string[],
    label: string,
    before: Choices,
  ): Promise<void> {
    // `allSettled` lets one refused request leave the others running, and it keeps their order, so
    // an index in `requests` points to the same model in `missing`.
    const requests = await Promise.allSettled(missing.map(requestModelInstall));
    const started = missing.filter((_, index) => requests[index]?.status === 'fulfilled');
    if (started.length > 0) toast.success(tr('models.started_downloading', { count: started.length }));
    const errors = requests.map((request) => (request.status === 'rejected' ? (request.reason as unknown) : undefined));
    // Only the models refused over their terms are requested again; those that have started are
    // not asked for twice.
    const unlicensed = missing.filter((_, index) => requirementsOf(errors[index]).length > 0);
    tellRefusals(
      errors.filter((error) => error !== undefined),
      () => download(pack, unlicensed, label, before),
    );
    await refreshPacks();
    // Not awaited, so that `starting` ends while the downloads go on. The outer `atWork` has
    // finished by then, which is why this promise needs a catch of its own.
    if (started.length > 0) void activateLater(pack, started, label, before).catch(tellFailure);
  }

  const install = (pack: PerformanceModelPack, tier: TierChoice['tier'], label: string): Promise<void> =>
    atWork(async () => {
      // Counted before the first await, so an older pack that is still waiting loses its claim at
      // once, even if saving the tier then fails.
      latestUse += 1;
      setRefused(undefined);
      await setTier({ tier, family: null });
      const missing = pack.missing.map(({ repo_id }) => repo_id);
      // The choices are read before the downloads are requested, so that later changes can be told
      // apart from them. An activation without downloads has no such gap and passes none.
      await (missing.length > 0 ? download(pack, missing, label, await readChoices()) : activate(pack, label));
    });

  return { starting, install };
}
