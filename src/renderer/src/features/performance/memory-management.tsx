/*
 * Lists the models that the backend holds in memory and offers to unload them one by one, to flush
 * the caches, or to do both for everything. The three kinds of button go through free, whose one
 * state value names the job under way: it locks all of them and puts the spinner in the right one.
 * The two switches below read and write their own backend settings and take no part in that lock.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { MemoryStick } from 'lucide-react';
import { useState } from 'react';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { sizeIn } from '#page/lib/format/size-in.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { readAgain, useBackendSetting } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendWorking } from '#page/lib/backend/activities.ts';
import { freeMemory } from '#page/lib/models/free-memory.ts';
import { refreshAfterUnload, unloadModel, useLoadedModels } from '#page/lib/models/loaded-models.ts';
import { toast } from '#page/lib/toast.ts';
import { SwitchRow } from '#page/components/settings/switch-row.tsx';
import * as foreignRoutes from '#shared/wire/foreign-routes.ts';
import type { LoadedModel } from '#shared/wire/models.ts';
import * as performanceRoutes from '#shared/wire/routes/performance.ts';

/**
 * A size of 0, null or undefined is passed on as it is, without a unit; otherwise it is rounded to
 * whole megabytes, so 1535.6 becomes 1536.
 */
const factsOf = ({ checkpoint, device, vram_mb: memory }: LoadedModel) =>
  joinFacts([checkpoint, device, memory && sizeIn('MB', Math.round(memory))]);

/** What is held in memory, and the ways to free it. */
export function MemoryManagement() {
  const { t } = useTranslation();
  // The empty default lets the list render before the first answer. An empty list alone therefore
  // doesn't mean that nothing is loaded: isLoading and isError decide which note or retry row is
  // shown.
  const { data: models = [], isLoading, isError, refetch } = useLoadedModels();
  /** The id of a model that is being unloaded, or what else is being freed. */
  const [freeing, setFreeing] = useState<string | null>(null);
  const working = useBackendWorking();
  // Work elsewhere in the backend locks the buttons too, and then a note says to wait. During a
  // job started here the spinner tells enough.
  const locked = freeing !== null || working;

  // Runs one job under a name that the buttons compare with their own: a model's id, 'cache' or
  // 'all'. Nothing here refuses a second job; that rests on the buttons being disabled through
  // locked.
  async function free(what: string, work: () => Promise<void>) {
    setFreeing(what);
    try {
      // The mark has to be cleared when the work fails as well, or every button would stay locked
      // for as long as the section is mounted.
      await work();
    } finally {
      setFreeing(null);
    }
  }

  const unload = (model: LoadedModel) =>
    free(model.id, async () => {
      // The error is caught inside the job, so the toast appears and free still sees a normal end.
      try {
        await unloadModel(model);
        // Awaited before the success message, so the buttons stay locked until the refresh has
        // finished and not just until the model is gone.
        await refreshAfterUnload();
        toast.success(t('modelMaintenance.unloaded'));
      } catch (error) {
        toast.error(t('modelMaintenance.unloadFailed', { message: describeError(error) }));
      }
    });

  return (
    <SettingsSection title={t('header.memory_management')} icon={<MemoryStick />}>
      {models.map((model) => (
        <SettingsRow key={model.id} id={`loaded-${model.id}`} title={model.name} description={factsOf(model)}>
          {model.unloadable && (
            <FreeButton
              label={t('header.unload')}
              busy={freeing === model.id}
              disabled={locked}
              onFree={() => unload(model)}
            />
          )}
        </SettingsRow>
      ))}
      {models.length === 0 && !isError && (
        <SettingsNote>{t(isLoading ? 'common.loading' : 'header.no_models')}</SettingsNote>
      )}
      {isError && <SettingsRetry onRetry={refetch} />}
      {working && <SettingsNote>{t('sidebarTools.wait')}</SettingsNote>}
      <SettingsRow id="flush-caches" title={t('header.flush_caches')}>
        <FreeButton
          label={t('header.flush_caches')}
          busy={freeing === 'cache'}
          disabled={locked}
          onFree={() => free('cache', () => freeMemory({ unloadModels: false }))}
        />
      </SettingsRow>
      <SettingsRow id="unload-all" title={t('header.unload_all_flush')}>
        <FreeButton
          variant="destructive"
          label={t('header.unload_all_flush')}
          busy={freeing === 'all'}
          disabled={locked || !models.some(({ unloadable }) => unloadable)}
          onFree={() => free('all', () => freeMemory({ unloadModels: true }))}
        />
      </SettingsRow>
      <OffloadAfterGeneration />
      <GgufResident />
    </SettingsSection>
  );
}

interface FreeButtonProps {
  label: string;
  variant?: 'outline' | 'destructive';
  /**
   * Only the button whose job is running is busy; the others are merely disabled. A busy button is
   * disabled as well, since its job sets locked.
   */
  busy: boolean;
  disabled: boolean;
  onFree: () => Promise<void>;
}

/**
 * The promise is dropped with void because a click handler has no use for it; progress comes back
 * through the busy prop.
 */
const FreeButton = ({ label, variant = 'outline', busy, disabled, onFree }: FreeButtonProps) => (
  <Button variant={variant} disabled={disabled} aria-busy={busy} onClick={() => void onFree()}>
    {busy && <Spinner />}
    {label}
  </Button>
);

/**
 * Takes one of two shapes. For a backend on the CPU it is a plain row with an explanation and no
 * switch; otherwise it is a switch with its notes. Both use the same row id, so a reference to
 * that id works in either case.
 */
function OffloadAfterGeneration() {
  const { t } = useTranslation();
  const setting = useBackendSetting(queryKeys.offloadAfterGeneration, {
    read: (asked) => apiJson(performanceRoutes.offload, asked),
    write: (json: { enabled: boolean }) => apiJson(performanceRoutes.switchOffload, { json }),
  });
  // Undefined until the setting has been read. The CPU test then fails, and the switch is shown
  // disabled with no checked value.
  const { state } = setting;
  if (state?.device === 'cpu')
    return (
      <SettingsRow
        id="offload-after-generation"
        title={t('settings.offload_after_generation')}
        description={t('settings.offload_after_generation_cpu')}
      />
    );
  // The switch is also locked while the environment pins the value, and the note under it gives
  // that reason.
  return (
    <>
      <SwitchRow
        id="offload-after-generation"
        title={t('settings.offload_after_generation')}
        description={t('settings.offload_after_generation_note')}
        checked={state?.enabled}
        disabled={!state || setting.busy || state.env_pinned === true}
        onChange={(enabled) => setting.change({ enabled })}
      />
      {state?.env_pinned && <SettingsNote>{t('settings.generate_timeout_shadowed_note')}</SettingsNote>}
      {setting.failed && <SettingsRetry reason={setting.failure?.reason} onRetry={() => readAgain(setting)} />}
    </>
  );
}

/**
 * Renders nothing until a state has arrived that says the feature is available, so the rows below
 * may use the state without further checks.
 */
function GgufResident() {
  const { t } = useTranslation();
  const setting = useBackendSetting(queryKeys.ggufResident, {
    read: (asked) => apiJson(performanceRoutes.resident, asked),
    // The setting is read through the performance routes but written through the foreign ones, so
    // a change to its shape concerns both route modules.
    write: (json: { enabled: boolean }) => apiJson(foreignRoutes.switchResident, { json }),
  });
  const { state } = setting;
  if (!state?.available) return null;
  return (
    <>
      <SwitchRow
        id="gguf-resident"
        title={t('settings.gguf_resident')}
        description={t('settings.gguf_resident_note')}
        checked={state.enabled}
        disabled={setting.busy || state.env_pinned === true}
        onChange={(enabled) => setting.change({ enabled })}
      />
      <SettingsNote>{t('settings.gguf_resident_caution')}</SettingsNote>
      {state.env_pinned && <SettingsNote>{t('settings.generate_timeout_shadowed_note')}</SettingsNote>}
      {setting.failure && <SettingsRetry reason={setting.failure.reason} onRetry={() => readAgain(setting)} />}
    </>
  );
}
