/*
 * Turns the topic of a diagnosed failure into at most one button that may mend it. The catalogue
 * decides whether that is installing a speech model, freeing memory or opening a page; a topic
 * without an action yields nothing. The install button looks up the recommended models on a click
 * and gives way to the progress display while an install has something to show. Both working
 * buttons run through `useOneAction`, whose busy state disables them.
 */
import { ArrowRight, Download, MemoryStick } from 'lucide-react';
import { InstallProgress } from '#page/components/models/install-progress.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { toast } from '#page/lib/toast.ts';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { FAILURE_CATALOG, FAILURE_ROUTES, isFailureTopic } from '#page/lib/failure/catalogue.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { freeMemory } from '#page/lib/models/free-memory.ts';
import { useModelInstall } from '#page/lib/models/use-model-install.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import * as setupRoutes from '#shared/wire/routes/setup.ts';

/** The one fix that the application offers for a diagnosed failure, if it has one. */
export function FailureAction({ topic }: { topic: string | null | undefined }) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  // Null and unknown topics stop here, so the catalogue is indexed with its own keys only.
  const entry = isFailureTopic(topic) ? FAILURE_CATALOG[topic] : undefined;
  // Not every entry has an action; without one the switch falls to its default and renders
  // nothing.
  const action = entry && 'action' in entry ? entry.action : undefined;
  switch (action?.kind) {
    case 'install-asr':
      return <InstallSttButton />;
    case 'free-memory':
      return <FreeMemoryButton />;
    case 'open':
      // A button to a page that isn't there would lead nowhere, so it is left out.
      return hasPage(FAILURE_ROUTES[action.target]) ? (
        <Button variant="outline" size="sm" render={<PageLink to={FAILURE_ROUTES[action.target]} />}>
          <ArrowRight aria-hidden className="turns" />
          {t(`failureAction.${action.target}`)}
        </Button>
      ) : null;
    default:
      return null;
  }
}

/** Downloads a speech-to-text model in place, or shows them all when none is missing. */
export function InstallSttButton() {
  const { t } = useTranslation();
  const { hasPage, navigate } = usePages();
  // `resolving` spans the click's own work, the lookup and the call to `start`; `install.busy`
  // tells of the install itself. The button is disabled during either.
  const { run, busy: resolving } = useOneAction();
  const install = useModelInstall(null, { onReady: () => void toast.success(tr('modelInstall.ready')) });

  async function start() {
    try {
      const { models } = await apiJson(setupRoutes.recommendations);
      // The role is compared without regard to case, so "ASR" matches as well. The first match
      // that isn't installed is taken.
      const missing = models.find(({ role, installed }) => role.toLowerCase() === 'asr' && !installed);
      // Also reached when the list has no speech model at all. The models page opens if it exists;
      // otherwise a toast is the only answer to the click.
      if (!missing) {
        if (hasPage(FAILURE_ROUTES.models_asr)) await navigate(FAILURE_ROUTES.models_asr);
        else toast.info(tr('modelInstall.ready'));
      } else if ((await install.start(missing.repo_id)) === 'started')
        toast.success(tr('models.started_downloading', { count: 1 }));
    } catch (error) {
      toast.error(describeError(error));
    }
  }

  const { view } = install;
  // After a cancelled or finished install the button returns. A failed one keeps the progress
  // display, which offers a retry and, in that stage alone, a way to dismiss it.
  if (view && view.stage !== 'ready' && view.stage !== 'cancelled')
    return (
      <InstallProgress
        className="min-w-48 flex-1"
        view={view}
        busy={install.busy}
        onCancel={() => void install.cancel()}
        onRetry={() => void install.retry()}
        onDismiss={view.stage === 'failed' ? install.dismiss : undefined}
      />
    );
  return (
    <Button
      variant="outline"
      size="sm"
      disabled={resolving || install.busy}
      aria-busy={resolving}
      onClick={() => void run(start)}
    >
      {resolving ? <Spinner /> : <Download aria-hidden />}
      {t('tts_errors.install_speech_model')}
    </Button>
  );
}

/**
 * Asks for models to be unloaded as well. The button itself shows just the busy state, not how
 * much was freed.
 */
export function FreeMemoryButton() {
  const { t } = useTranslation();
  const { run, busy } = useOneAction();
  return (
    <Button
      variant="outline"
      size="sm"
      disabled={busy}
      aria-busy={busy}
      onClick={() => void run(() => freeMemory({ unloadModels: true }))}
    >
      {busy ? <Spinner /> : <MemoryStick aria-hidden />}
      {t('failureAction.free_memory')}
    </Button>
  );
}
