/*
 * Puts a call that an agent wants to make before the person and sends back yes or no. CallQuestion
 * holds the call as the bridge reports it, and Question draws the dialog and answers by the call's
 * id. Answering doesn't change the state held here; that follows the bridge alone.
 */
import { Bot } from 'lucide-react';
import { useEffect, useState } from 'react';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { phoneInText } from '#page/lib/calls/phone.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { AgentCall } from '#shared/wire/agents.ts';

/** Nobody is phoned by an agent before the person has read whom, and what for. */
export function CallQuestion() {
  const [call, setCall] = useState<AgentCall | null>(null);
  useEffect(() => {
    const repair = getBridge()?.repair;
    // Subscribed before getCall is asked, so that a call reported in between isn't missed. If
    // getCall fails, the state stays as it is.
    const unsubscribe = repair?.onCall(setCall);
    // The question may be older than this page.
    repair?.getCall().then(setCall, () => {});
    return unsubscribe;
  }, []);
  // The key gives each call a dialog of its own, so nothing carries over from one question to the
  // next.
  return call && <Question key={call.id} call={call} />;
}

function Question({ call: { id, to, brief, profile_id, disclosure, max_minutes: minutes } }: { call: AgentCall }) {
  const { t, i18n } = useTranslation();
  const { data: voices = [] } = useProfiles();
  // Empty until the profiles have loaded, and also when none has this id.
  const voice = voices.find((one) => one.id === profile_id)?.name ?? '';
  // The dialog is held open, so an attempt to close it counts as a refusal.
  const answer = (agreed: boolean) => getBridge()?.repair.answerCall(id, agreed);
  return (
    <ConfirmDialog
      open
      isUnexpected
      onOpenChange={() => void answer(false)}
      title={t('calls.confirm_title', { number: phoneInText(to, i18n.dir()) })}
      description={t('calls.confirm_body', { voice, minutes })}
      confirmLabel={t('calls.confirm_call')}
      onConfirm={() => answer(true)}
    >
      <div className="grid max-h-64 gap-2 overflow-y-auto text-base text-page-start">
        <p className="flex items-center gap-1.5 font-medium">
          <Bot aria-hidden />
          {t('repairAgent.title')}
        </p>
        <p dir="auto" className="text-page-start wrap-anywhere whitespace-pre-wrap">
          {brief}
        </p>
        {disclosure !== undefined && (
          <p dir="auto" className="text-page-start wrap-anywhere text-muted-foreground">
            {disclosure.trim() ? `${t('calls.first_line')}: ${disclosure}` : t('calls.disclosure_off_warning')}
          </p>
        )}
      </div>
    </ConfirmDialog>
  );
}
