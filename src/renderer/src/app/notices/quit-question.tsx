/*
 * Asks before the application ends while work runs or something is unsaved. One hook names the
 * running work for each kind of end, and whether those lists are empty is passed to the held quit,
 * which in turn says which end is waiting and whether to ask. The dialog then lists the names for
 * that end, and its two answers go back as stay or quit.
 */
import { useStore } from 'zustand';
import { WorkElsewhere } from '#page/components/stopped-work.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useIsWatching } from '#page/features/batch/watch/watch.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { useAppActivities } from '#page/lib/backend/activities.ts';
import { useActiveBatchJobs } from '#page/lib/backend/batch-jobs.ts';
import { batchStatusPollMs } from '#page/lib/backend/poll.ts';
import { backendWork } from '#page/lib/backend/running-work.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { workNames } from '#page/lib/backend/work-names.ts';
import { useCallsIfAny } from '#page/lib/calls/call-setup.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { useModelInstallJobs } from '#page/lib/models/install-jobs.ts';
import { placeLostStore } from '#page/lib/storage/save-trouble.ts';
import { useHeldQuit } from './use-held-quit.ts';

/** What each end of the application cuts off. A restart has asked about it. */
function useRunning() {
  const activities = useAppActivities();
  const { remote } = useBackendStatus();
  const calls = useCallsIfAny();
  const { data: queue } = useActiveBatchJobs(batchStatusPollMs);
  const { data: downloads } = useModelInstallJobs();
  // The backend goes on with a film once it has it.
  const film = useDub(({ phase, taskId }) => (phase === 'preparing' && taskId === null ? 1 : 0));
  const watch = useIsWatching() ? 1 : 0;
  // Work of the page is cut off by both a quit and a closed window, that of the backend is named
  // for a quit alone. With only a batch queue running, the quit can have names to show while the
  // window's list stays empty.
  const ofPage = { ...activities, film, watch };
  return {
    quit: workNames({ ...ofPage, ...backendWork({ calls, queue, downloads }, remote) }),
    window: workNames(ofPage),
    restart: [],
  };
}

/** Asks once about everything that a quit would lose. */
export function QuitQuestion() {
  const { t } = useTranslation();
  const running = useRunning();
  const { held, isSlow, stay, quit } = useHeldQuit({
    quit: running.quit.length > 0,
    window: running.window.length > 0,
  });
  const isLost = useStore(placeLostStore);
  const named = running[held.end];
  // Work elsewhere is listed only when this end has no names of its own. For a restart, whose list
  // is empty by design, it is therefore the one source of entries.
  const elsewhere = named.length > 0 ? [] : held.elsewhere;
  const cutsOff = named.length > 0 || elsewhere.length > 0;
  // The gravest reason wins: a lost place comes before a slow save, and that before the general
  // text. The choice is used only if something is unsaved; otherwise the description speaks of the
  // running work.
  const unsaved = isLost ? 'app.place_lost_body' : isSlow ? 'app.quit_slow_body' : 'app.quit_unsaved_body';
  return (
    <ConfirmDialog
      open={held.asking}
      onOpenChange={stay}
      title={t(held.unsaved ? 'app.quit_unsaved' : 'app.quit_running')}
      description={t(held.unsaved ? unsaved : cutsOff ? 'app.quit_running_body' : 'app.quit_running_done')}
      confirmLabel={t('app.quit_anyway')}
      cancelLabel={t('app.quit_stay')}
      onConfirm={quit}
    >
      {held.unsaved && cutsOff && <p>{t('app.quit_running_body')}</p>}
      <ul className="grid list-disc gap-1 ps-5 empty:hidden">
        {named.map((name) => (
          <li key={name}>{t(name)}</li>
        ))}
        <WorkElsewhere names={elsewhere} />
      </ul>
    </ConfirmDialog>
  );
}
