import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { useAppActivities, type AppActivityKind } from '#page/lib/backend/activities.ts';
import { useActiveBatchJobs } from '#page/lib/backend/batch-jobs.ts';
import { batchStatusPollMs } from '#page/lib/backend/poll.ts';
import { backendWork, type BackendWorkKind } from '#page/lib/backend/running-work.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { useCallsIfAny } from '#page/lib/calls/call-setup.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { useModelInstallJobs } from '#page/lib/models/install-jobs.ts';
import { useHeldQuit } from './use-held-quit.ts';

/** What a quit cuts off, by what people call it. */
const LOST: readonly (readonly [PlainKey, ...(AppActivityKind | BackendWorkKind | 'film')[]])[] = [
  ['app.quit_call', 'call'],
  ['app.quit_film', 'film'],
  ['app.quit_queue', 'queue'],
  ['app.quit_download', 'download'],
  ['app.quit_recording', 'recording'],
  ['app.quit_speech', 'synthesis'],
  ['app.quit_book', 'longform'],
  ['app.quit_transcript', 'transcription', 'dictation'],
  ['app.quit_translation', 'translation'],
  ['app.quit_batch', 'batch', 'workflow'],
  ['app.quit_agent', 'agent'],
  ['app.quit_save', 'saving'],
];

function useRunning(): PlainKey[] {
  const activities = useAppActivities();
  const { remote } = useBackendStatus();
  const calls = useCallsIfAny();
  const { data: queue } = useActiveBatchJobs(batchStatusPollMs);
  const { data: downloads } = useModelInstallJobs();
  // The backend goes on with a film once it has it.
  const film = useDub(({ phase, taskId }) => (phase === 'preparing' && taskId === null ? 1 : 0));
  const work = { ...activities, ...backendWork({ calls, queue, downloads }, remote), film };
  return LOST.filter(([, ...kinds]) => kinds.some((kind) => work[kind] > 0)).map(([name]) => name);
}

/** Asks once about everything that a quit would lose. */
export function QuitQuestion() {
  const { t } = useTranslation();
  const running = useRunning();
  const { held, isSlow, stay, quit } = useHeldQuit(running.length > 0);
  // A restart has asked about them.
  const named = held.end === 'restart' ? [] : running;
  const unsaved = isSlow ? 'app.quit_slow_body' : 'app.quit_unsaved_body';
  return (
    <ConfirmDialog
      open={held.asking}
      onOpenChange={stay}
      title={t(held.unsaved ? 'app.quit_unsaved' : 'app.quit_running')}
      description={t(held.unsaved ? unsaved : named.length > 0 ? 'app.quit_running_body' : 'app.quit_running_done')}
      confirmLabel={t('app.quit_anyway')}
      cancelLabel={t('app.quit_stay')}
      onConfirm={quit}
    >
      {held.unsaved && named.length > 0 && <p>{t('app.quit_running_body')}</p>}
      <ul className="grid list-disc gap-1 ps-5 empty:hidden">
        {named.map((name) => (
          <li key={name}>{t(name)}</li>
        ))}
      </ul>
    </ConfirmDialog>
  );
}
