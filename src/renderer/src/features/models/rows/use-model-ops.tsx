/*
 * Keeps the state behind the model rows of a page and carries out what their buttons ask for.
 * Installing, cancelling, unloading, deleting and reinstalling go through `run`, which marks the
 * model as pending, keeps a failure together with a way to repeat it, and reads the model state
 * again at the end. Deleting and reinstalling first put a question into state, and the returned
 * dialog starts the work once it is confirmed. The access check stands apart, with a pending mark
 * of its own.
 */
import { joinList } from '#page/i18n/joined.ts';
import { useState } from 'react';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { ApiError, describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { engineFamilyState, type EngineList } from '#page/lib/engines/engines.ts';
import { modelLicenceRequirements } from '#page/lib/models/model-licence.ts';
import { modelsForEngine } from '#page/lib/models/catalogue.ts';
import { requestModelInstall, requestModelInstallCancel, useModelInstallJobs } from '#page/lib/models/install-jobs.ts';
import { refreshAfterUnload, unloadModel, useLoadedModels } from '#page/lib/models/loaded-models.ts';
import { modelPath } from '#page/lib/models/model-path.ts';
import { refreshModelState } from '#page/lib/models/model-state.ts';
import { useResolvedLicenceError } from '#page/lib/models/resolved-licence.ts';
import { toast } from '#page/lib/toast.ts';
import type { CatalogueModel, LoadedModel, ModelAccessStatus } from '#shared/wire/models.ts';
import * as modelRoutes from '#shared/wire/routes/models.ts';
import type { ModelOps } from './model-ops.ts';
import { fetchAccessStatus, requireInstallable, startInstall } from './reinstall.ts';

/**
 * Defined out here so that the default is the same array at each render while there is no data.
 */
const NO_JOBS: ModelOps['jobs'] = [];
const NONE_LOADED: readonly LoadedModel[] = [];

/** Speech recognition may live inside the speech engine, and then goes only together with it. */
function holderOf(resident: LoadedModel | undefined, loaded: readonly LoadedModel[]): LoadedModel | undefined {
  // A resident that can be unloaded is its own holder. An `asr` that can't be gives the unloadable
  // `tts` entry, if there is one; in other cases there is nothing to unload.
  if (resident?.id !== 'asr' || resident.unloadable) return resident?.unloadable ? resident : undefined;
  return loaded.find(({ id, unloadable }) => id === 'tts' && unloadable);
}

/** The engines that run a model, as people know them. */
function enginesWith(model: CatalogueModel): string[] {
  // Read from the cache without a request. If the engines aren't there yet, the list is empty and
  // the question leaves out the line about them.
  const families = queryClient.getQueryData<EngineList>(queryKeys.engines) ?? {};
  const engines = Object.keys(families).flatMap((family) => engineFamilyState(families, family)?.backends ?? []);
  const running = engines.filter(({ id, curated_models }) => modelsForEngine(id, [model], curated_models).length > 0);
  // Two backends with the same display name are told of once, and one without a name goes by its
  // id.
  return [...new Set(running.map(({ id, display_name = id }) => display_name))];
}

const deleteModel = ({ repo_id }: CatalogueModel) => apiJson(modelRoutes.remove, { path: modelPath(repo_id) });

/** Without `trackResidency` nothing is known of what is in memory, and nothing is asked about it. */
export function useModelOps({ trackResidency = true } = {}): ModelOps {
  const { t } = useTranslation();
  const { data: jobs = NO_JOBS } = useModelInstallJobs();
  const { data: loaded = NONE_LOADED } = useLoadedModels({ enabled: trackResidency });
  const [pending, setPending] = useState<string | null>(null);
  // `again` repeats the same task with the same options, so a task must bear being run a second
  // time.
  const [failure, setFailure] = useState<{ error: unknown; again: () => Promise<boolean> }>();
  const [dismissed, setDismissed] = useState<ReadonlySet<string>>(new Set());
  const [checkingAccess, setCheckingAccess] = useState<string | null>(null);
  const [accessStatus, setAccessStatus] = useState<Readonly<Record<string, ModelAccessStatus>>>({});
  const [question, setQuestion] = useState<{
    kind: 'delete' | 'reinstall';
    model: CatalogueModel;
    engines: string[];
  }>();
  // Kept apart from `question`, which stays set when the dialog closes: its text is then still
  // there while it goes.
  const [asking, setAsking] = useState(false);

  const goOn = () => void failure?.again();
  useResolvedLicenceError(failure?.error, goOn, { goesOn: true });

  async function run(
    repoId: string,
    task: () => Promise<unknown>,
    options: { told?: typeof describeError; refresh?: () => Promise<unknown> } = {},
  ): Promise<boolean> {
    // The wording of the error and what is read again can be replaced by the caller; `unload`
    // replaces both.
    const { told = describeError, refresh = refreshModelState } = options;
    setPending(repoId);
    // Cleared before the task, so that `failed` tells of the latest operation and not of one
    // before it.
    setFailure(undefined);
    try {
      await task();
      return true;
    } catch (error) {
      // A failed task doesn't reject: it is stored here and answered with false, so callers must
      // look at the result before they tell of success.
      setFailure({ error, again: () => run(repoId, task, options) });
      // Terms are asked for in a dialog, which a notice would only cover.
      if (!(error instanceof ApiError && modelLicenceRequirements(error.payload))) toast.error(told(error));
      return false;
    } finally {
      // After a failure too: a part of the work may be done, such as the removal before a new installation.
      await refresh();
      // Only after the refresh, so the model counts as pending until its new state has been read.
      // The caller's await lasts as long.
      setPending(null);
    }
  }

  const changeInstall = (request: (repoId: string) => Promise<unknown>) => (repoId: string) => {
    // The next failure is a new one, which nobody has put away.
    setDismissed((before) => new Set([...before].filter((one) => one !== repoId)));
    return run(repoId, () => request(repoId));
  };

  // The `undefined` test matters: a loaded entry without a checkpoint would otherwise match a
  // model that has no `dictation_id`, as both sides would be undefined.
  const residentFor = ({ repo_id, dictation_id }: CatalogueModel) =>
    trackResidency
      ? loaded.find(
          ({ checkpoint }) => checkpoint !== undefined && (checkpoint === repo_id || checkpoint === dictation_id),
        )
      : undefined;

  // Doesn't go through `run`, so it leaves `pending` and the stored failure alone and reads no
  // model state again.
  async function checkAccess({ repo_id }: CatalogueModel) {
    setCheckingAccess(repo_id);
    try {
      const status = await fetchAccessStatus(repo_id);
      // Merged into the latest state, so the answers for other models stay, and a second answer
      // for the same model replaces the first.
      setAccessStatus((before) => ({ ...before, [repo_id]: status }));
    } catch (error) {
      toast.error(describeError(error));
    } finally {
      setCheckingAccess(null);
    }
  }

  async function unload(model: CatalogueModel) {
    const resident = residentFor(model);
    // Nothing in memory means nothing to do: no toast and no refresh.
    if (!resident) return;
    const told = (error: unknown) => t('modelMaintenance.unloadFailed', { message: describeError(error) });
    const freed = await run(model.repo_id, () => unloadModel(resident), { told, refresh: refreshAfterUnload });
    if (freed) toast.success(t('modelMaintenance.unloaded'));
  }

  async function remove(model: CatalogueModel, reinstall: boolean) {
    const done = await run(model.repo_id, async () => {
      // The order matters, and a step that throws stops those after it. The check comes first,
      // while the old copy can still be kept; then the model leaves memory, its files are deleted,
      // and only then is the download asked for. A refusal for want of disk space thus leaves the
      // installed copy as it was.
      if (reinstall) await requireInstallable(model);
      const holder = holderOf(residentFor(model), loaded);
      // The holder may be another entry than the model's own, so deleting a recognition model can
      // unload the speech engine too.
      if (holder) await unloadModel(holder);
      await deleteModel(model);
      if (reinstall) await startInstall(model.repo_id);
    });
    if (done) toast.success(t(`modelMaintenance.${reinstall ? 'reinstalling' : 'deleted'}`, { repoId: model.label }));
  }

  const request = (kind: 'delete' | 'reinstall') => (model: CatalogueModel) => {
    // The engines are looked up when the question is asked and don't change while it is open.
    setQuestion({ kind, model, engines: enginesWith(model) });
    setAsking(true);
  };

  return {
    jobs,
    pending,
    failed: failure !== undefined,
    run,
    refresh: refreshModelState,
    install: changeInstall(requestModelInstall),
    cancel: changeInstall(requestModelInstallCancel),
    isDismissed: (repoId) => dismissed.has(repoId),
    // Copied, not changed in place: React would take the same set for unchanged state and might
    // not render.
    dismiss: (repoId) => setDismissed((before) => new Set(before).add(repoId)),
    checkingAccess,
    accessStatus,
    checkAccess,
    residentFor,
    unload,
    requestDelete: request('delete'),
    requestReinstall: request('reinstall'),
    confirmDialog: question && (
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        title={t(`modelMaintenance.${question.kind}Title`)}
        description={t(`modelMaintenance.${question.kind}Confirm`, { repoId: question.model.label })}
        confirmLabel={t(`modelMaintenance.${question.kind}`)}
        destructive={question.kind === 'delete'}
        onConfirm={() => remove(question.model, question.kind === 'reinstall')}
      >
        {question.engines.length > 0 && <p>{t('modelMaintenance.usedBy', { engines: joinList(question.engines) })}</p>}
      </ConfirmDialog>
    ),
  };
}
