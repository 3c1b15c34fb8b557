/*
 * Offers the models of one performance tier as a pack and hands the chosen pack to
 * `usePackInstall`. The outer component waits for the catalogue and the profile, and `Packs` then
 * derives the rest on each render: the tier on show, its models, the running and failed downloads,
 * the missing disk space and whether the controls are locked. The only state kept in this
 * component tree is the tier picked by hand, which is saved nowhere until the install button is
 * pressed. Progress comes from the shared list of install jobs, so downloads started elsewhere
 * show up here too.
 */
import { joinList } from '#page/i18n/joined.ts';
import { useQuery } from '@tanstack/react-query';
import { Check, Download, HardDrive, Sparkles } from 'lucide-react';
import { useState } from 'react';
import { InstallProgress } from '#page/components/models/install-progress.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button, mayWrap } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { useDictationSelection } from '#page/lib/dictation/dictation-selection.ts';
import { useNativeShortcut } from '#page/lib/dictation/native-shortcut.ts';
import { formatShortcut } from '#page/lib/dictation/shortcut-text.ts';
import { fmtGb } from '#page/lib/format/bytes.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { useModelInstallJobs } from '#page/lib/models/install-jobs.ts';
import {
  describeInstall,
  describeInstallGroup,
  TERMINAL_MODEL_INSTALL_STATES,
  type ModelInstallJob,
} from '#page/lib/models/install-view.ts';
import {
  largestFittingTier,
  modelDiskShortfall,
  recommendedTier,
  resolvePerformanceModelPack,
} from '#page/lib/models/packs.ts';
import { usePerformanceProfile } from '#page/lib/performance/performance-profile.ts';
import type { CatalogueModel, ModelCatalogue } from '#shared/wire/models.ts';
import { type PerformanceProfileState, type PerformanceTier, performanceTiers } from '#shared/wire/performance.ts';
import * as setupRoutes from '#shared/wire/routes/setup.ts';
import { PackModel } from './pack-model.tsx';
import { refreshPacks, usePackInstall } from './use-pack-install.ts';

/**
 * For 30 seconds a cached answer counts as fresh, so mounting the section again within that time
 * sends no new request unless `refreshPacks` has invalidated it.
 */
const RECOMMENDATIONS_STALE_MS = 30_000;

/**
 * Gives undefined until the backend has answered, and asks nothing while the backend is out of
 * reach. The caller has to supply a text for that time.
 */
const useDeviceName = () =>
  useQuery({
    queryKey: queryKeys.modelRecommendations,
    queryFn: ({ signal }) => apiJson(setupRoutes.recommendations, { signal }),
    staleTime: RECOMMENDATIONS_STALE_MS,
    enabled: useBackendReachable(),
  }).data?.device?.label;

/**
 * These flags change wording, button style and detail only; none of them locks the install button.
 */
interface PackLook {
  compact: boolean;
  /** The next step is another one. */
  optional: boolean;
  /** Nothing can be downloaded at the moment. */
  offline: boolean;
}

/** Everything that a tier works with, installed and put to use in one step. */
export function PerformanceModelPacks({ compact = false, optional = false, offline = false }: Partial<PackLook>) {
  const { t } = useTranslation();
  const catalogue = useModelCatalogue();
  const profile = usePerformanceProfile();
  // `Packs` is mounted only once both answers are there, so its hooks and sums need no case for
  // missing data. Naming `data` again after the spread carries the narrowed type along, which the
  // spread alone would lose.
  if (catalogue.data && profile.data)
    return (
      <Packs
        catalogue={catalogue.data}
        profile={{ ...profile, data: profile.data }}
        compact={compact}
        optional={optional}
        offline={offline}
      />
    );
  // Reached only while one of the two answers is missing. A refetch that fails later therefore
  // leaves the pack on screen and does not replace it with the retry row.
  return (
    <SettingsSection title={t('models.pack_title')} icon={<Sparkles />}>
      {catalogue.isError || profile.isError ? (
        <SettingsRetry onRetry={refreshPacks} />
      ) : (
        <SettingsRowsSkeleton label={t('common.loading')} rows={7} />
      )}
    </SettingsSection>
  );
}

/** What the profile comes to on this machine. */
function preferredTier({ global, plan }: PerformanceProfileState, models: readonly CatalogueModel[]): PerformanceTier {
  // A tier set by hand is returned as it stands. Only `auto` looks at the models, starting from
  // the resolved tier of the plan, or from `balanced` when there is no plan yet.
  return global === 'auto' ? recommendedTier(models, plan?.resolved ?? 'balanced') : global;
}

/** The downloads that have failed; those with the same cause are told as one. */
function failuresOf(missing: readonly CatalogueModel[], jobs: readonly ModelInstallJob[]) {
  // Only the first job found for a model counts. A model without a job, or whose job is in another
  // state, yields an empty array and so drops out of the flattened list.
  const failed = missing.flatMap(({ repo_id, label: name }) => {
    const job = jobs.find((one) => one.repo_id === repo_id);
    return job?.state === 'failed' ? [{ name, view: describeInstall(job) }] : [];
  });
  // The key is the help topic, or the reason where there is none. If two models fail with the same
  // topic, the result is one entry with both names and the view of the first. A group exists only
  // because something was put into it, so `alike[0]` is there.
  return [...Map.groupBy(failed, ({ view }) => view.docsTopic ?? view.reason).values()].map((alike) => ({
    name: joinList(alike.map(({ name }) => name)),
    view: alike[0]!.view,
  }));
}

interface PacksProps extends PackLook {
  catalogue: ModelCatalogue;
  /**
   * `data` is required here, unlike in the query result, which is what lets `Packs` read the
   * profile without a check.
   */
  profile: Pick<ReturnType<typeof usePerformanceProfile>, 'setTier' | 'isSaving'> & { data: PerformanceProfileState };
}

function Packs({ catalogue, profile, compact, optional, offline }: PacksProps) {
  const { t } = useTranslation();
  const { models, disk_free_gb: free, disk_headroom_gb: headroom } = catalogue;
  // The loading text also stands in for an empty device name, not just for a missing one.
  const device = useDeviceName() || t('common.loading');
  const { data: jobs = [] } = useModelInstallJobs();
  const { data: dictation } = useDictationSelection();
  const { data: shortcut } = useNativeShortcut();
  const { starting, install } = usePackInstall(profile.setTier);
  const [picked, setPicked] = useState<PerformanceTier | null>(null);

  // A pick by hand is shown even when it does not fit on the disk, so that the shortfall can be
  // explained. Only the suggestion is passed through `largestFittingTier`. As long as nothing is
  // picked, the suggestion follows changes in the catalogue and the profile.
  const shown = picked ?? largestFittingTier(models, preferredTier(profile.data, models), free, headroom);
  const pack = resolvePerformanceModelPack(models, shown);
  // This return has to stay below all the hooks above, because React needs them to run in the same
  // order on each render.
  if (pack.models.length === 0) return null;

  // Only unfinished jobs for models of the pack on show count. A download that belongs solely to
  // another tier adds nothing to the progress and does not lock the controls.
  const running = jobs.filter(
    ({ repo_id, state }) =>
      !TERMINAL_MODEL_INSTALL_STATES.has(state) && pack.models.some((model) => model.repo_id === repo_id),
  );
  const progress = describeInstallGroup(running);
  const failures = failuresOf(pack.missing, jobs);
  // Any value but undefined disables the install button. The tier toggle stays usable, so that a
  // pack with less to download can still be picked.
  const shortfall = modelDiskShortfall(pack.downloadGb, free, headroom);
  // These three follow one another during an install: the requests are being sent, the tier is
  // being saved, the downloads are running. Together they lock both the toggle and the button, so
  // the tier can't change in between.
  const busy = starting || profile.isSaving || running.length > 0;
  const label = t(`performanceProfile.${shown}`);
  const size = fmtGb(pack.downloadGb);
  // Taking just what is offered keeps the automatic choice, where that comes to what is offered.
  const { global, plan } = profile.data;
  // With `auto` saved, a plan that resolves to `balanced` and no pick, showing `balanced` saves
  // `auto` again. If the disk only allows a smaller tier, or the person picks `balanced` by hand,
  // the tier is saved by its name instead.
  const tier = picked === null && global === 'auto' && shown === plan?.resolved ? 'auto' : shown;
  // What is a part of the program takes no download.
  const downloads = pack.downloadGb > 0;
  const Icon = downloads ? Download : Check;
  // A key that begins to work in every program is no surprise.
  const dictates = shortcut && dictation?.enabled === false && pack.models.some((model) => model.dictation_id);

  // The toggle group reports its selection as a list, and an empty one is ignored, so one tier
  // stays selected. The button passes on the pack and the tier of this render, which belong
  // together because both come from `shown`.
  return (
    <SettingsSection
      title={t('models.pack_title')}
      icon={<Sparkles />}
      {...(optional && { lede: t(offline ? 'models.pack_offline' : 'models.pack_optional') })}
    >
      <div className="grid grid-cols-[minmax(0,1fr)] gap-4 p-4">
        <div className="flex flex-wrap items-start justify-between gap-x-6 gap-y-1">
          <div className="min-w-0 flex-[1_1_18rem]">
            <h3 className="font-medium">{t('models.pack_for', { device })}</h3>
            <p className="text-xs text-muted-foreground">{t('models.pack_desc')}</p>
          </div>
          {downloads && (
            <p className="flex items-center gap-1.5 text-xs text-muted-foreground tabular-nums">
              <HardDrive aria-hidden className="size-3.5" />
              {t('models.pack_download', { size })}
            </p>
          )}
        </div>
        <ToggleGroup
          aria-label={t('models.pack_title')}
          variant="outline"
          size="lg"
          spacing={0}
          className="w-full @max-[20rem]/settings:grid @max-[20rem]/settings:grid-cols-2"
          disabled={busy}
          value={[shown]}
          onValueChange={([next]) => next && setPicked(next as PerformanceTier)}
        >
          {performanceTiers.map((one) => (
            <ToggleGroupItem key={one} value={one} className="min-w-fit flex-1 basis-0 px-1">
              {t(`performanceProfile.${one}`)}
            </ToggleGroupItem>
          ))}
        </ToggleGroup>
        <ul className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,18rem),1fr))] gap-x-6 gap-y-2">
          {pack.models.map((model) => (
            <PackModel
              key={model.repo_id}
              model={model}
              compact={compact}
              downloading={running.some(({ repo_id }) => repo_id === model.repo_id)}
            />
          ))}
        </ul>
        {progress && <InstallProgress view={progress} name={t('models.pack_installing', { count: running.length })} />}
        {failures.map((failure) => (
          <InstallProgress key={failure.name} {...failure} />
        ))}
      </div>
      {shortfall && <Callout asRow tone="error" title={t('models.pack_low_disk', { ...shortfall })} />}
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2 px-4 py-3">
        <div className="text-xs text-muted-foreground tabular-nums">
          <p>{t('models.pack_total', { count: pack.models.length, size: fmtGb(pack.totalGb) })}</p>
          {dictates && <p>{t('models.pack_dictation', { keys: formatShortcut(shortcut.accelerator) })}</p>}
        </div>
        <Button
          variant={optional ? 'outline' : 'default'}
          className={`ms-auto ${mayWrap}`}
          disabled={busy || shortfall !== undefined}
          aria-busy={busy}
          onClick={() => void install(pack, tier, label)}
        >
          {busy ? <Spinner /> : <Icon aria-hidden />}
          {downloads ? t('models.pack_install', { tier: label, size }) : t('models.pack_use', { tier: label })}
        </Button>
      </div>
    </SettingsSection>
  );
}
