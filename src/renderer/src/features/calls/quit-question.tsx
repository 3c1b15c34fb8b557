import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';

/**
 * Holds back a quit that would cut off a call, until there is an answer. A restart into an update has asked already, and
 * behind a signal, such as at the end of the session, nobody may be there to answer.
 */
export function QuitQuestion({ callGoesOn }: { callGoesOn: boolean }) {
  const { t } = useTranslation();
  const [asking, setAsking] = useState(false);
  const agreed = useRef(false);
  const mayQuit = useEffectEvent(() => {
    const may = !callGoesOn || agreed.current;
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
      title={t('calls.quit_title')}
      description={t('calls.quit_body')}
      confirmLabel={t('app.quit_anyway')}
      cancelLabel={t('app.quit_stay')}
      onConfirm={() => {
        agreed.current = true;
        getBridge()?.window.close();
      }}
    />
  );
}
