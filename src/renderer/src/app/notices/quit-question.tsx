import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { useAppActivities, type AppActivityKind } from '#page/lib/backend/activities.ts';
import { useActiveBatchJobs } from '#page/lib/backend/batch-jobs.ts';
import { batchStatusPollMs } from '#page/lib/backend/poll.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { useCallGoesOn } from '#page/lib/calls/call-setup.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { useModelInstallJobs } from '#page/lib/models/install-jobs.ts';
import { isActiveInstall } from '#page/lib/models/install-view.ts';
import { useHeldQuit } from './use-held-quit.ts';

/** What a quit cuts off, by what people call it. */
const LOST: readonly (readonly [PlainKey, ...AppActivityKind[]])[] = [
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
  // One on another computer outlasts this application.
  const { remote } = useBackendStatus();
  const call = useCallGoesOn() && !remote;
  // The backend goes on with a film once it has it.
  const upload = useDub(({ phase, taskId }) => phase === 'preparing' && taskId === null);
  const { data: downloads = [] } = useModelInstallJobs();
  const { data: queue = [] } = useActiveBatchJobs(batchStatusPollMs);
  const all: readonly (readonly [PlainKey, boolean])[] = [
    ['app.quit_call', call],
    ['app.quit_film', upload],
    ['app.quit_queue', !remote && queue.length > 0],
    ['app.quit_download', !remote && downloads.some(isActiveInstall)],
    ...LOST.map(([name, ...kinds]) => [name, kinds.some((kind) => activities[kind] > 0)] as const),
  ];
  return all.filter(([, runs]) => runs).map(([name]) => name);
}

/** Asks once about everything that a quit would lose. */
export function QuitQuestion() {
  const { t } = useTranslation();
  const running = useRunning();
  const { held, stay, quit } = useHeldQuit(running.length > 0);
  // A restart has asked about them.
  const named = held.end === 'restart' ? [] : running;
  return (
    <ConfirmDialog
      open={held.asking}
      onOpenChange={stay}
      title={t(held.unsaved ? 'app.quit_unsaved' : 'app.quit_running')}
      description={t(
        held.unsaved ? 'app.quit_unsaved_body' : named.length > 0 ? 'app.quit_running_body' : 'app.quit_running_done',
      )}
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
