import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { useAppActivities, type AppActivityKind } from '#page/lib/backend/activities.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useCallGoesOn } from '#page/lib/calls/call-setup.ts';

/** What a quit cuts off, by what people call it. Most recordings aren't among it: they are kept. */
const LOST: readonly (readonly [PlainKey, ...AppActivityKind[]])[] = [
  ['app.quit_recording', 'unkeptRecording'],
  ['app.quit_speech', 'synthesis'],
  ['app.quit_book', 'longform'],
  ['app.quit_transcript', 'transcription', 'dictation'],
  ['app.quit_translation', 'translation'],
  ['app.quit_batch', 'batch'],
  ['app.quit_agent', 'agent'],
];

function useRunning(): PlainKey[] {
  const activities = useAppActivities();
  // One on another computer outlasts this application.
  const { remote } = useBackendStatus();
  const call = useCallGoesOn() && !remote;
  const work = LOST.filter(([, ...kinds]) => kinds.some((kind) => activities[kind] > 0)).map(([name]) => name);
  return call ? ['app.quit_call', ...work] : work;
}

/**
 * Holds back a quit that would cut off work or a call, until there is an answer. A restart into an update has asked
 * already, and behind a signal, such as at the end of the session, nobody may be there to answer.
 */
export function QuitQuestion() {
  const { t } = useTranslation();
  const running = useRunning();
  const [asking, setAsking] = useState(false);
  const agreed = useRef(false);
  const mayQuit = useEffectEvent(() => {
    const may = running.length === 0 || agreed.current;
    agreed.current = false;
    if (!may) setAsking(true);
    return may;
  });
  useEffect(
    () => getBridge()?.app.onPersistenceFlush(async (restarts, bySignal) => restarts || bySignal || mayQuit()),
    [],
  );
  return (
    <ConfirmDialog
      open={asking}
      onOpenChange={setAsking}
      title={t('app.quit_running')}
      description={t(running.length > 0 ? 'app.quit_running_body' : 'app.quit_running_done')}
      confirmLabel={t('app.quit_anyway')}
      cancelLabel={t('app.quit_stay')}
      onConfirm={() => {
        agreed.current = true;
        getBridge()?.window.close();
      }}
    >
      <ul className="grid list-disc gap-1 ps-5 empty:hidden">
        {running.map((name) => (
          <li key={name}>{t(name)}</li>
        ))}
      </ul>
    </ConfirmDialog>
  );
}
